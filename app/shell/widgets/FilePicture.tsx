import {useEffect, useState} from 'react';
import {Image} from 'react-native';
import {files} from '../../platform/files';

interface FilePictureProps {
  /** data, web address or path of a file on the phone; `cache` "web": its content may have changed */
  source: {uri: string; cache?: 'web'};
  /** what it shows, for screen readers */
  label: string;
  width: number;
  height: number;
}

/** A picture that does not come with the app. */
export const FilePicture = ({source: {uri, cache}, label, width, height}: FilePictureProps) => {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    let isWanted = true;
    const show = (found?: string) => isWanted && setAddress(found);
    if (uri.startsWith('/')) files.uri(uri).then(show, () => show());
    else show(uri);
    return () => {
      isWanted = false;
    };
  }, [uri]);
  return (
    <Image
      accessibilityLabel={label}
      source={{uri: address, cache: cache ? 'default' : 'force-cache'}}
      resizeMode="contain"
      style={{width, height}}
    />
  );
};
