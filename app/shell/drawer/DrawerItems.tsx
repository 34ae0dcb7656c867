import {type DrawerContentComponentProps, DrawerItem} from '@react-navigation/drawer';
import {Text} from '../widgets';

interface DrawerItemsProps extends DrawerContentComponentProps {
  items: DrawerContentComponentProps['state']['routes'];
  /** place of the first of them among all items of the drawer */
  itemIndexOffset?: number;
}

/** Some of the drawer's items, each with the looks that its options give it. */
export const DrawerItems = ({state, navigation, descriptors, items, itemIndexOffset = 0}: DrawerItemsProps) =>
  items.map((route, index) => {
    const {options} = descriptors[route.key] ?? {options: {}};
    return (
      <DrawerItem
        key={route.key}
        route={route}
        label={({color}) => (
          <Text style={[options.drawerLabelStyle, {color}]} numberOfLines={2}>
            {String(options.drawerLabel ?? route.name)}
          </Text>
        )}
        icon={options.drawerIcon}
        focused={state.index === index + itemIndexOffset}
        activeTintColor={options.drawerActiveTintColor}
        inactiveTintColor={options.drawerInactiveTintColor}
        style={options.drawerItemStyle}
        onPress={() => {
          navigation.closeDrawer();
          navigation.navigate(route.name, route.params);
        }}
      />
    );
  });
