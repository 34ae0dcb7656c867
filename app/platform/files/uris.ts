export const uriOf = (path: string) => `file://${path.split('/').map(encodeURIComponent).join('/')}`;

/** without a slash at the end */
export const pathOf = (uri: string) => decodeURIComponent(uri.replace(/^file:\/\//, '')).replace(/\/+$/, '');
