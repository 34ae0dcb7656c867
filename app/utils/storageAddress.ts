import {settings} from '../configs/settings';

/** Public address of a picture in object storage; with both sizes the storage resizes it. */
export function getAliOssImageUrl(
  object: string,
  bucket: string,
  region: string,
  mode?: string,
  height?: number,
  width?: number,
): string {
  const resize = height && width ? `?x-oss-process=image/resize,m_${mode},h_${height},w_${width}` : '';
  return `https://${bucket}.${region}${settings.ossRegionSuffix}/${object}${resize}`;
}
