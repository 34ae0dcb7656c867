/*
 * Draws the content of a drawer as one column of fixed width: a picture stretched behind
 * everything, then a logo or an empty strip as high as the status and title bars, then the items.
 * The items are the routes of the navigator's own state, and they alone scroll.
 */
import type {DrawerContentComponentProps} from '@react-navigation/drawer';
import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';
import {size} from '../theme';
import {Picture} from '../widgets';
import {DrawerItems} from './DrawerItems';

const WIDTH = 252;

/** Items on the ground of the edition, below its logo where it has one. */
export const OrvikDrawer = ({hasLogo, ...props}: DrawerContentComponentProps & {hasLogo: boolean}) => {
  const {height} = useWindowDimensions();
  return (
    <View style={{width: WIDTH, height}}>
      <Picture name="orvik-bg" width="100%" height="100%" style={StyleSheet.absoluteFill} />
      {hasLogo ? (
        <View style={styles.logo}>
          <Picture name="orvik-logo" width={140} height={50} />
        </View>
      ) : (
        <View style={{height: size.statusBar + size.titleBar}} />
      )}
      <ScrollView style={{width: WIDTH}}>
        <DrawerItems {...props} items={props.state.routes} />
      </ScrollView>
    </View>
  );
};

const styles = StyleSheet.create({logo: {paddingTop: 15, paddingLeft: 15, marginBottom: 35}});
