// Texts that the navigation kit draws take the font of the phone unless they name one.

import {DefaultTheme} from '@react-navigation/native';

for (const font of Object.values(DefaultTheme.fonts)) font.fontFamily = '';
