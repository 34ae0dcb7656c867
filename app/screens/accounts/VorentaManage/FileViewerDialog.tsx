import {type Ref, useImperativeHandle, useState} from 'react';
import {FlatList, StyleSheet, useWindowDimensions} from 'react-native';
import {t} from '../../../configs/t';
import {reasonText} from '../../../mesh/driverFailure';
import {files} from '../../../platform/files';
import {space} from '../../../shell/theme';
import {Dialog, Text} from '../../../shell/widgets';
import {say} from '../../../utils/say';

interface FileViewerOptions {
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

/** Characters that are laid out at once. What is longer comes piece by piece while one scrolls. */
const PIECE = 30_000;

/** Ends each piece at the end of a line. */
function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length; ) {
    const lineEnd = text.indexOf('\n', start + PIECE);
    const end = lineEnd < 0 ? text.length : lineEnd + 1;
    pieces.push(text.slice(start, end).replace(/\n$/, ''));
    start = end;
  }
  return pieces;
}

/** The text of a file as it was when the dialog opened. One that nothing was written to yet is not there. */
export const FileViewerDialog = ({ref}: {ref?: Ref<FileViewerHandle>}) => {
  const [shown, setShown] = useState<FileViewerOptions & {pieces: string[]}>();
  const {height} = useWindowDimensions();
  const hide = () => setShown(undefined);
  const show = async (options: FileViewerOptions) => {
    try {
      const text = (await files.exists(options.filePath)) ? await files.readText(options.filePath) : '';
      setShown({...options, pieces: piecesOf(text)});
    } catch (failure) {
      say(reasonText(failure), {isError: true});
    }
  };
  useImperativeHandle(ref, () => ({show, hide}));

  if (!shown) return null;
  const {title = t('AppDebugLogs'), buttonText = t('Share'), buttonFunc, pieces} = shown;
  const button = buttonFunc && pieces.length > 0 && {label: buttonText, onPress: buttonFunc};
  return (
    <Dialog visible isList title={title} onClose={hide} button={button || undefined} height={height * 0.8}>
      <FlatList
        data={pieces}
        keyExtractor={(_, index) => String(index)}
        initialNumToRender={1}
        maxToRenderPerBatch={1}
        windowSize={3}
        contentContainerStyle={styles.inside}
        ListEmptyComponent={
          <Text color="soft" align="center">
            {t('NoEntries')}
          </Text>
        }
        renderItem={({item}) => (
          <Text kind="second" selectable>
            {item}
          </Text>
        )}
      />
    </Dialog>
  );
};

const styles = StyleSheet.create({inside: {paddingHorizontal: 20, paddingVertical: space.s}});
