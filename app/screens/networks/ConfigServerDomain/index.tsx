// The server of a gateway on a page of its own. The settings page beneath it reads what the gateway says.

import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Button, Card, EasyCustomPicker, Row, Text} from '../../../shell/widgets';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {isDomain} from '../../../utils/validators';
import {GatewayPage, type LinkedGateway} from '../gateway/GatewayPage';
import {gatewayOf, noteChange, useGateway, useNews} from '../gateway/gatewayState';
import {getServerDomain, writeServerDomain} from '../gateway/serverDomain';
import {useServerDomains} from '../gateway/serverDomains';

const log = LOG.extend('GATEWAY');
const SAVING_MS = 5000;

export interface ConfigServerDomainProps {
  navigation: {goBack(): void; isFocused(): boolean};
  route: {params: {peripheralData?: LinkedGateway}};
}

export const LayoutComponent = ({navigation, route}: ConfigServerDomainProps) => {
  const {peripheralData = {id: ''}} = route.params;
  const {id} = peripheralData;
  const {appDomain, optionsDomains} = useServerDomains();
  const [url, setUrl] = useState('');
  const [isSaving, setSaving] = useState(false);

  useNews(useGateway(id).url, setUrl);
  useEffect(() => {
    getServerDomain(id).then(setUrl, (error) => log.debug('The server domain could not be read:', error));
  }, [id]);

  async function setServerDomain() {
    if (!url) return say('EnterServerDomain');
    if (!isDomain(url)) return say('InvalidDomain');
    say('Saving', {ms: SAVING_MS});
    setSaving(true);
    const isSet = await writeServerDomain(id, url, SAVING_MS).catch((error) => {
      log.debug('The server domain was not confirmed:', error);
      return false;
    });
    setSaving(false);
    if (!isSet) {
      noteChange(id);
      setUrl(gatewayOf(id).get().url);
      say('Fail', {isError: true});
    } else if (navigation.isFocused()) navigation.goBack();
  }

  return (
    <GatewayPage gateway={peripheralData} navigation={navigation}>
      <Card style={styles.card}>
        <Row
          label={t('RecommendedToFillIn')}
          value={appDomain}
          minHeight={64}
          end={<Button kind="small" label={t('Select')} onPress={() => setUrl(appDomain)} />}
        />
      </Card>
      <Card style={styles.choice}>
        <Text kind="small" color="soft">
          {t('ServerDomain')}
        </Text>
        <EasyCustomPicker
          label={t('ServerDomain')}
          options={optionsDomains}
          itemValue={url}
          fieldPlaceholderText={t('ServerDomain')}
          onChange={(option) => setUrl(option?.value ?? '')}
        />
      </Card>
      <View style={styles.button}>
        <Button wide label={t('Save')} busy={isSaving} onPress={setServerDomain} />
      </View>
    </GatewayPage>
  );
};

const styles = StyleSheet.create({
  card: {padding: 0},
  choice: {gap: space.xs},
  button: {marginTop: space.l},
});
