// The pages of single lights and of groups by themselves, in place of the home that will hold them: open the development
// build with "?pages".

import {useRef, useState} from 'react';
import {View} from 'react-native';
import {t} from '../app/configs/t';
import {LightsPage, type LightsPageHandle} from '../app/screens/home/lights';
import {provideScreens, type ScreenProps} from '../app/shell/routeTable';
import {Button, Screen} from '../app/shell/widgets';

const Pages = ({navigation}: ScreenProps) => {
  const [shown, setShown] = useState<'groups' | 'lights'>('lights');
  const lights = useRef<LightsPageHandle>(null);
  return (
    <Screen>
      <View style={{flexDirection: 'row'}}>
        <Button kind="plain" label={t('GroupC')} onPress={() => setShown('groups')} />
        <Button kind="plain" label={t('SingleC')} onPress={() => setShown('lights')} />
      </View>
      <View style={{flex: 1, paddingBottom: 70}}>
        {shown === 'lights' && <LightsPage ref={lights} navigation={navigation} />}
      </View>
    </Screen>
  );
};

provideScreens({Vorenta: {LayoutComponent: Pages}});
