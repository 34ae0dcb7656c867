import type {NavigationProp, ParamListBase, RouteProp} from '@react-navigation/native';
import {type ComponentType, useEffect, useMemo, useState} from 'react';
import {useSelector} from 'react-redux';
import {connectComponent} from '../cloud/actions';
import {t} from '../configs/t';
import type {RootState} from '../store/rootReducer';
import {LOG} from '../utils/log';
import {ErrorBoundary} from './root/ErrorScreen';
import {type RouteName, routeNames} from './routeNames';
import {Loading, Message, Screen} from './widgets';

/** What the file of a screen gives: the page, and what it takes from the store. */
export interface ScreenModule {
  // biome-ignore lint/suspicious/noExplicitAny: each page names the props that it takes
  LayoutComponent: ComponentType<any>;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  mapStateToProps?: (state: RootState) => any;
}

/** First pages come with the app; all others are loaded when they are opened. */
export type ScreenSource = ScreenModule | (() => Promise<ScreenModule>);

export interface ScreenProps {
  navigation: NavigationProp<ParamListBase>;
  route: RouteProp<ParamListBase>;
}

type Page = ComponentType<ScreenProps & {locale: string}>;

export interface RouteEntry {
  name: RouteName;
  component: ComponentType<ScreenProps>;
}

const sources: Partial<Record<RouteName, ScreenSource>> = {};

/** The pages lie in rooms that this one does not know; whoever starts the app hands them over. */
export const provideScreens = (screens: Partial<Record<RouteName, ScreenSource>>) =>
  void Object.assign(sources, screens);

/** Pages that were opened already, bound to the store. */
const pages = new Map<RouteName, Page>();

function keep(name: RouteName, module: ScreenModule): Page {
  const page = connectComponent(module) as unknown as Page;
  pages.set(name, page);
  return page;
}

/** The first page of a stack has no way back, though its tab or drawer could go to another one. */
const backFrom = ({navigation}: ScreenProps) => (navigation.getState()?.index ? navigation.goBack : undefined);

/** A page that fades away can still be pressed. Its second step back would leave the tab, or whatever lies below. */
function useOneWayBack({navigation, route: {key}}: ScreenProps): ScreenProps['navigation'] {
  return useMemo(() => {
    const isThere = () => navigation.getState()?.routes.some((route) => route.key === key) ?? true;
    return {...navigation, goBack: () => void (isThere() && navigation.goBack())};
  }, [navigation, key]);
}

/** Stands for a page that cannot be drawn. The others go on. */
const BrokenPage = ({again, ...props}: ScreenProps & {again: () => void}) => (
  <Screen title="" onBack={backFrom(props)}>
    <Message title={t('SorryWeWillFixThisInLaterVersion')} button={{label: t('Refresh'), onPress: again}} />
  </Screen>
);

/** Nobody has to read what is over at once. */
const SOON_MS = 300;

const Later = ({text}: {text: string}) => {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), SOON_MS);
    return () => clearTimeout(timer);
  }, []);
  return isLate && <Loading text={text} />;
};

/** The page of whatever route it is opened under. */
export const RoutePage = (given: ScreenProps) => {
  const props = {...given, navigation: useOneWayBack(given)};
  const name = props.route.name as RouteName;
  const source = sources[name];
  const Page = pages.get(name) ?? (typeof source === 'object' ? keep(name, source) : undefined);
  const [, setLoaded] = useState(false);
  const [failed, setFailed] = useState(false);
  // Handed on, so that every page is drawn anew when the language changes.
  const locale = useSelector(({localPersistence}: RootState) => localPersistence.locale);

  const load = typeof source === 'function' && !Page && !failed ? source : undefined;
  useEffect(() => {
    load?.().then(
      (module) => {
        keep(name, module);
        setLoaded(true);
      },
      (error) => {
        LOG.warn('A page could not be loaded:', name, error);
        setFailed(true);
      },
    );
  }, [load, name]);

  if (!source) return null;
  // A page may be opened without what it would like to know.
  const route = props.route.params ? props.route : {...props.route, params: {}};
  if (Page) {
    return (
      <ErrorBoundary instead={(again) => <BrokenPage {...props} again={again} />}>
        <Page {...props} route={route} locale={locale} />
      </ErrorBoundary>
    );
  }
  return (
    <Screen title="" onBack={backFrom(props)}>
      {!failed && <Later text={t('Loading')} />}
      {failed && (
        <Message
          picture="no-answer"
          title={t('NetworkLinkError')}
          button={{label: t('Refresh'), onPress: () => setFailed(false)}}
        />
      )}
    </Screen>
  );
};

export const routeTable: readonly RouteEntry[] = routeNames.map((name) => ({name, component: RoutePage}));
