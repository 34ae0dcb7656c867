import {useRef, useState} from 'react';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {ActivityIndicatorModal} from '../../../shell/widgets';

/** The box that blocks a page while its request runs, and tells what is being done. The back button takes the box away, but not the request. */
export function useBusy(text: TextKey) {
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
    box: <ActivityIndicatorModal visible={isShown} text={t(text)} onRequestClose={() => setShown(false)} />,
  };
}
