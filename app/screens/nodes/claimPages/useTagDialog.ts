/*
 * Opens a tag reader when the page asks for it and keeps a flag for the dialog that goes with it.
 * The store is read at the press, so a mesh that refuses edits starts no reader. The flag turns
 * true only when the reader reports that the page has to prompt by itself; a claimed node, or the
 * page's own `close`, ends both.
 */
import {useEffect, useRef, useState} from 'react';
import {refusesEdits} from '../../../common/readOnlyMesh';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {alerts} from '../../../platform/alerts';
import type {ClaimContext} from '../../../runtime/claims/context';
import type {TagClaimOptions} from '../../../runtime/tags/tagClaim';
import {openTagReader} from './tagReader';

/** The tag claim of a page with other ways to claim: tags are looked for while its dialog is open, until one was claimed. */
export function useTagDialog(
  context: ClaimContext,
  {prompt, tell, way}: Pick<TagClaimOptions, 'way' | 'tell'> & {prompt: TextKey},
) {
  const [isOpen, setOpen] = useState(false);
  const reader = useRef<ReturnType<typeof openTagReader>>(undefined);
  // Leaving the page closes a reader that still runs; a second close of the same reader returns at
  // once.
  useEffect(() => () => void reader.current?.close(), []);

  function close() {
    setOpen(false);
    void reader.current?.close();
  }
  return {
    isOpen,
    open(): void {
      const {mesh, isCloudLogin} = context.view();
      if (refusesEdits(mesh, isCloudLogin)) return;
      reader.current = openTagReader({
        ...context,
        way,
        tell(message) {
          tell(message);
          if (message.text === t('Fail')) alerts.alert(message.text, t('PleaseTapTheDeviceToWriteNfc'));
        },
        prompt: t(prompt),
        ready: () => setOpen(true),
        // An outcome without a node leaves the dialog open for the next tag.
        ended: ({node}) => node && close(),
      });
    },
    close,
  };
}
