// Every action creator of the app in one bundle, and the two ways in which screens get it.

import type {ComponentType, Ref} from 'react';
import {connect, useDispatch} from 'react-redux';
import type {Dispatch} from 'redux';
import type {Action} from '../../store/action';
import {canOpenURLWith, commonActions} from '../../store/commonActions';
import type {RootState} from '../../store/rootReducer';
import {httpClient} from '../httpClient';
import {userActions} from './account';
import {groupActions} from './groups';
import {deviceActions} from './networks';
import {meshActions} from './nodes';
import {ossActions} from './objectStorage';
import {p2pActions} from './peerToPeer';
import {localPersistenceActions} from './settings';

export type * from './changes';

export const actionGroups = [
  localPersistenceActions,
  userActions,
  {...commonActions, canOpenURL: canOpenURLWith(httpClient.canOpenURL)},
  deviceActions,
  meshActions,
  groupActions,
  ossActions,
  p2pActions,
] as const;

type AllOf<G extends readonly unknown[]> = G extends readonly [infer First, ...infer Others]
  ? First & AllOf<Others>
  : unknown;
type Creators = AllOf<typeof actionGroups>;

/** The creators bound to the store. What comes of a request is told to its `resolved` or `rejected` alone. */
export type Actions = {
  [N in keyof Creators]: Creators[N] extends (...given: infer Given) => Action ? (...given: Given) => void : never;
};

const bundles = new WeakMap<Dispatch, Actions>();

/** One bundle for each store, so that it never is a reason to draw again. */
export function bindActions(dispatch: Dispatch): Actions {
  const known = bundles.get(dispatch);
  if (known) return known;
  const creators = Object.entries(
    Object.assign({}, ...actionGroups) as Record<string, (...given: unknown[]) => Action>,
  );
  const bound = creators.map(([name, create]) => [name, (...given: unknown[]) => void dispatch(create(...given))]);
  const actions = Object.fromEntries(bound) as Actions;
  bundles.set(dispatch, actions);
  return actions;
}

export const useActions = (): Actions => bindActions(useDispatch());

/** What a screen module gives; the props of its component come from the store, from here and from its parent. */
export interface ScreenModule<Props, FromState> {
  LayoutComponent: ComponentType<Props>;
  mapStateToProps?: (state: RootState) => FromState;
  /** takes the place of `actions` */
  mapDispatchToProps?: (dispatch: Dispatch) => Partial<Props>;
  mergeProps?: (fromState: FromState, fromDispatch: object, own: object) => Props;
}

/** A reference to the bound component reaches the screen itself. */
export function connectComponent<Props extends {actions?: Actions}, FromState extends object = object>({
  LayoutComponent,
  mapStateToProps,
  mapDispatchToProps = (dispatch) => ({actions: bindActions(dispatch)}) as Partial<Props>,
  mergeProps,
}: ScreenModule<Props, FromState>) {
  const bind = connect(mapStateToProps, mapDispatchToProps, mergeProps as never, {forwardRef: true});
  return bind(LayoutComponent as never) as unknown as ComponentType<
    Omit<Props, keyof FromState | 'actions'> & {ref?: Ref<unknown>}
  >;
}
