import {useState} from 'react';
import {useWindowDimensions} from 'react-native';

/** For what opens beside a control. It closes when the phone is turned: then the control is elsewhere. */
export function useOpenBeside(): [isOpen: boolean, setOpen: (isOpen: boolean) => void] {
  const {width} = useWindowDimensions();
  const [openAt, setOpenAt] = useState<number>();
  if (openAt !== undefined && openAt !== width) setOpenAt(undefined);
  return [openAt === width, (isOpen) => setOpenAt(isOpen ? width : undefined)];
}
