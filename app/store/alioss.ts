/*
 * Keeps the credentials from the latest token answer as text fields, and goes back to empty ones
 * at logout.
 */
import {asRecord, asText} from './device/input';
import {sliceOfResults} from './slice';

const defaults = () => ({region: '', accessKeyId: '', accessKeySecret: '', stsToken: '', bucket: ''});

/** Short-lived credentials for the object storage, issued by the server. */
export type AliossState = ReturnType<typeof defaults>;

export const aliossReducer = sliceOfResults<AliossState>(defaults, {
  // Ignores the old state and replaces all five fields together, so keys of two answers never mix.
  GET_ALI_OSS_TOKEN: (_, {payload}) => {
    const {region, accessKeyId, accessKeySecret, stsToken, bucket} = asRecord(payload);
    return {
      region: asText(region),
      accessKeyId: asText(accessKeyId),
      accessKeySecret: asText(accessKeySecret),
      stsToken: asText(stsToken),
      bucket: asText(bucket),
    };
  },
  LOGOUT: defaults,
});
