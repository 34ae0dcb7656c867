import {WebPageView} from '../../../platform/webPage';
import {Screen} from '../../../shell/widgets';

export interface WebViewLayoutProps {
  navigation: {goBack: () => void};
  /** `text`: the title, in the language of the user */
  route: {params: {url: string; text?: string}};
}

export const LayoutComponent = ({navigation, route: {params}}: WebViewLayoutProps) => (
  <Screen title={params.text ?? ''} onBack={navigation.goBack}>
    <WebPageView url={params.url} />
  </Screen>
);
