import {useEffect, useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'react-redux';
import type {Actions} from '../cloud/actions';
import type {RootState} from '../store/rootReducer';
import {type MeshRuntime, startMeshRuntime} from './index';

interface Props {
  actions: Actions;
  /** gets the running loop */
  refThis?: (runtime: MeshRuntime) => void;
}

/** Keeps the phone in its mesh for as long as it is mounted. It shows nothing. */
export function Mesh({actions, refThis}: Props) {
  const store = useStore<RootState>();
  const tell = useRef(refThis);
  tell.current = refThis;
  useEffect(() => {
    const runtime = startMeshRuntime(store, actions);
    tell.current?.(runtime);
    return runtime.end;
  }, [store, actions]);
  return <View style={styles.nowhere} />;
}

const styles = StyleSheet.create({nowhere: {position: 'absolute', top: 0, left: 0}});
