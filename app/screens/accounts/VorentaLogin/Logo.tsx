import {useState} from 'react';
import {Image, StyleSheet, useWindowDimensions, View} from 'react-native';
import {size} from '../../../shell/theme';
import {Picture} from '../../../shell/widgets';

/** In the picture: its shape, and how far down the shade of the lamp ends. */
const HEIGHT = 124 / 220;
const SHADE = 50 / 220;
/** The light in the ground of the page begins this far down the window. */
const LIGHT = 0.21;

interface LogoProps {
  /** "default" is the app's own, "" none, anything else a picture of the server */
  logo: string;
  serverAddress: string;
}

/** Hangs over the light of the ground. */
export const Logo = ({logo, serverAddress}: LogoProps) => {
  const window = useWindowDimensions();
  const uri = `${serverAddress}/${logo}`;
  const [missing, setMissing] = useState('');
  const width = Math.min(264, window.width * 0.64);
  const height = width * HEIGHT;
  const isOwn = logo === 'default' || missing === uri;
  return (
    <View style={[styles.logo, {height, marginTop: window.height * LIGHT - width * SHADE - size.statusBar}]}>
      {isOwn && <Picture name="logo" width={width} height={height} />}
      {!isOwn && !!logo && (
        <Image source={{uri}} onError={() => setMissing(uri)} resizeMode="contain" style={{width, height}} />
      )}
    </View>
  );
};

const styles = StyleSheet.create({logo: {alignItems: 'center', marginBottom: 36}});
