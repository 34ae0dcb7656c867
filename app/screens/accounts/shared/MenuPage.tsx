/*
 * Shows a titled page with a card of rows and, if given, a wide button at its end.
 */
import {ScrollView, StyleSheet, View} from 'react-native';
import {margin} from '../../../shell/theme';
import {Button, CardRows, MenuRow, Row, Screen} from '../../../shell/widgets';

interface MenuItem {
  /**
   * Also the key of the row, so two items of a page must not share one.
   */
  label: string;
  value?: string;
  /**
   * Decides the kind of row: with it the item can be pressed, without it the item just shows its
   * words.
   */
  onPress?: () => void;
}

interface MenuPageProps {
  title: string;
  onBack: () => void;
  items: MenuItem[];
  /** at the end of the page */
  button?: {label: string; onPress: () => void};
}

export const MenuPage = ({title, onBack, items, button}: MenuPageProps) => (
  <Screen title={title} onBack={onBack}>
    <ScrollView contentContainerStyle={styles.page}>
      <CardRows>
        {items.map(({onPress, ...words}) =>
          onPress ? <MenuRow key={words.label} {...words} onPress={onPress} /> : <Row key={words.label} {...words} />,
        )}
      </CardRows>
      {button && (
        <View style={styles.button}>
          <Button {...button} wide />
        </View>
      )}
    </ScrollView>
  </Screen>
);

/**
 * The auto margin needs the `flexGrow` of `page` to reach the bottom of a short page.
 */
const styles = StyleSheet.create({
  page: {flexGrow: 1, padding: margin.page, gap: margin.between},
  button: {marginTop: 'auto'},
});
