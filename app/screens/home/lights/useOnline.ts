import {useRef} from 'react';
import {useSelector} from 'react-redux';
import type {MeshNodeOnline} from '../../../store/device/state';
import type {RootState} from '../../../store/rootReducer';

/** What the light has told of itself. It is looked for where it stood last, since every report asks every row. */
export function useOnline(mac: string): MeshNodeOnline | undefined {
  const place = useRef(0);
  return useSelector(({device: {meshOnline}}: RootState) => {
    if (meshOnline[place.current]?.macAddress !== mac) {
      place.current = meshOnline.findIndex(({macAddress}) => macAddress === mac);
    }
    return meshOnline[place.current];
  });
}
