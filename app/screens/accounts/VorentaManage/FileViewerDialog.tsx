import {type Ref, useImperativeHandle, useState} from 'react';
import {files} from '../../../platform/files';
import {t} from '../../../shell/t';
import {Dialog, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {whyFailed} from '../shared/whyFailed';

export interface FileViewerOptions {
  filePath: string;
  title?: string;
  buttonText?: string;
  /** without it there is no button */
  buttonFunc?: () => void;
}

export interface FileViewerHandle {
  show: (options: FileViewerOptions) => Promise<void>;
  hide: () => void;
}

/** The text of a file as it was when the dialog opened. */
export const FileViewerDialog = ({ref}: {ref?: Ref<FileViewerHandle>}) => {
  const [shown, setShown] = useState<FileViewerOptions & {content: string}>();
  const hide = () => setShown(undefined);
  const show = async (options: FileViewerOptions) => {
    try {
      setShown({...options, content: await files.readText(options.filePath)});
    } catch (failure) {
      say(whyFailed(failure), {isError: true});
    }
  };
  useImperativeHandle(ref, () => ({show, hide}));

  if (!shown) return null;
  const {title = t('AppDebugLogs'), buttonText = t('Share'), buttonFunc, content} = shown;
  return (
    <Dialog visible title={title} onClose={hide} button={buttonFunc && {label: buttonText, onPress: buttonFunc}}>
      <Text kind="second" selectable>
        {content}
      </Text>
    </Dialog>
  );
};
