import {type Ref, useImperativeHandle, useRef} from 'react';

/** What the home tells a page that reads its list from the server. */
export interface TabPageHandle {
  /** the user has chosen this page, or another one */
  focusTabView(): void;
  blurTabView(): void;
  /** the home has come to the front, or has left it */
  onFocusTabNavigation(): void;
  onBlurTabNavigation(): void;
}

/** Reads the list again whenever the user comes to the page. `isFirst`: the home opens with it. */
export function useTabPage(ref: Ref<TabPageHandle> | undefined, reload: () => unknown, isFirst = false): void {
  const isChosen = useRef(isFirst);
  useImperativeHandle(ref, () => ({
    focusTabView() {
      isChosen.current = true;
      reload();
    },
    blurTabView() {
      isChosen.current = false;
    },
    onFocusTabNavigation: () => void (isChosen.current && reload()),
    onBlurTabNavigation: () => undefined,
  }));
}
