import {expect, test, vi} from 'vitest';
import {provide} from '../platform/backing';
import {apkInfo} from './apkInfo';

test('package files are read only with leave to use the storage, and everything is handed on as it is', async () => {
  const request = vi.fn(async () => true);
  const alert = vi.fn();
  const operation = vi.fn(async (...args: unknown[]) => args);
  const end = provide({
    permissions: {request},
    alerts: {alert},
    packageReader: {operations: {getAPKInformation: operation, isExpChannel: operation}},
  });
  expect(await apkInfo.getAPKInformation('a.apk')).toEqual(['a.apk']);
  // Used up in this order by the two rounds below: a refusal, then a request that fails.
  request.mockResolvedValueOnce(false).mockRejectedValueOnce(new Error('no answer'));
  for (const text of ['授权被拒绝', '获取授权失败']) {
    await expect(apkInfo.getAPKInformation('a.apk')).rejects.toThrow('auth fail');
    expect(alert).toHaveBeenLastCalledWith(text);
  }
  expect(await apkInfo.isExpChannel(1, 2, 3)).toEqual([1, 2, 3]);
  // The two refused calls asked but never reached the operation; `isExpChannel` did not ask.
  expect([operation.mock.calls.length, request.mock.calls.length]).toEqual([2, 3]);
  await expect(apkInfo.openApk('a')).rejects.toThrow('openApk');
  end();
});
