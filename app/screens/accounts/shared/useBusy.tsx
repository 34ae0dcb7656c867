import {useRef, useState} from 'react';
import {ActivityIndicatorModal} from '../../../shell/widgets';

/** The box that blocks a page while its request runs. The back button takes the box away, but not the request. */
export function useBusy() {
  const [isShown, setShown] = useState(false);
  const isRunning = useRef(false);
  return {
    /** false while an earlier request still runs */
    begin(): boolean {
      if (isRunning.current) return false;
      isRunning.current = true;
      setShown(true);
      return true;
    },
    end() {
      isRunning.current = false;
      setShown(false);
    },
    box: <ActivityIndicatorModal visible={isShown} onRequestClose={() => setShown(false)} />,
  };
}
