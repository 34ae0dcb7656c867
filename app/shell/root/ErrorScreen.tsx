import {Component, type ErrorInfo, type ReactNode} from 'react';
import {ScrollView, StyleSheet} from 'react-native';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import {device} from '../../platform/device';
import {LOG} from '../../utils/log';
import {space} from '../theme';
import {Button, Screen, Text} from '../widgets';

interface Failure {
  error: Error;
  trace: string;
}

const ErrorScreen = ({error, trace}: Failure) => (
  <Screen>
    <ScrollView contentContainerStyle={styles.page}>
      <Text kind="message" color="barText" role="heading">
        {t('SorryWeWillFixThisInLaterVersion')}
      </Text>
      <Text color="barSoft">{t('PleaseClickExitThenRunAppAgain')}</Text>
      <Button label={t('EXIT')} onPress={device.exitApp} />
      <Text kind="small" color="barSoft" selectable>
        {String(error)}
      </Text>
      <Text kind="model" color="barSoft" selectable>
        {trace}
      </Text>
    </ScrollView>
  </Screen>
);

interface Props {
  children: ReactNode;
  /** what shows in place of the children; `again` draws them anew */
  instead?: (again: () => void) => ReactNode;
}

/**
 * A failure while something below is drawn ends all of it. Without `instead` it is the whole app, background work
 * included.
 */
export class ErrorBoundary extends Component<Props, Partial<Failure>> {
  state: Partial<Failure> = {};

  again = () => this.setState({error: undefined, trace: undefined});

  static getDerivedStateFromError = (error: Error) => ({error, trace: ''});

  componentDidCatch(error: Error, {componentStack}: ErrorInfo) {
    LOG.error(this.props.instead ? 'A page could not be drawn:' : 'The app could not be drawn:', error, componentStack);
    // Nobody stands before a panel computer to press a button.
    if (config.isIotDevice) device.relaunchApp();
    else this.setState({trace: componentStack ?? ''});
  }

  render() {
    const {error, trace = ''} = this.state;
    const {children, instead} = this.props;
    if (!error) return children;
    if (config.isIotDevice) return null;
    return instead ? instead(this.again) : <ErrorScreen error={error} trace={trace} />;
  }
}

const styles = StyleSheet.create({page: {padding: space.l, gap: space.m}});
