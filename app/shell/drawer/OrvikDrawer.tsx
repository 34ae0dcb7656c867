import type {DrawerContentComponentProps} from '@react-navigation/drawer';
import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';
import {Picture} from '../widgets';
import {DrawerItems} from './DrawerItems';

const WIDTH = 252;

export const OrvikDrawer = (props: DrawerContentComponentProps) => {
  const {height} = useWindowDimensions();
  return (
    <View style={{width: WIDTH, height}}>
      <Picture name="orvik-bg" width="100%" height="100%" style={StyleSheet.absoluteFill} />
      <View style={styles.logo}>
        <Picture name="orvik-logo" width={140} height={50} />
      </View>
      <ScrollView style={{width: WIDTH}}>
        <DrawerItems {...props} items={props.state.routes} />
      </ScrollView>
    </View>
  );
};

const styles = StyleSheet.create({logo: {paddingTop: 15, paddingLeft: 15, marginBottom: 35}});
