import {useEffect} from 'react';
import {View} from 'react-native';
import {useDispatch, useSelector} from 'react-redux';
import {appIdentity} from '../configs/appIdentity';
import {commonActions} from '../store/commonActions';
import type {RootState} from '../store/rootReducer';
import {colors} from './theme';
import {Text} from './widgets/Text';

/** The root view. It loads what is stored; until the navigators are there it shows no more than the app's name. */
export const Navigation = () => {
  const dispatch = useDispatch();
  const isLoaded = useSelector(({device}: RootState) => device.gotReducerFromAsyncStorage);
  useEffect(() => void dispatch(commonActions.getReducerFromAsyncStorage()), [dispatch]);
  return (
    <View style={{flex: 1, justifyContent: 'center', backgroundColor: colors.wall}}>
      {isLoaded && (
        <Text kind="homeChosen" align="center">
          {appIdentity.displayName}
        </Text>
      )}
    </View>
  );
};
