/*
 * Checks the version guard on one user's preference in one category. The four saves share a
 * database and run in order: each depends on what the earlier ones stored, and a refused save
 * leaves the stored version as it was.
 */
import { expect, test } from 'vitest';
import { testDatabase } from '../../../testing/test-core.ts';
import { systemContext } from '../../history/save.ts';
import { saveNotificationPreference } from './notification-preferences.ts';

test('a preference is first saved without a version, then only against the one last read', () => {
  const repo = systemContext(testDatabase().db, '2026-01-15T09:00:00.000Z');
  const save = (version: number | null, enabled: boolean) => {
    const channels = { channelInapp: true, channelDesktop: false };
    return saveNotificationPreference(repo, {
      userId: 'ada',
      category: 'vergi',
      version,
      enabled,
      ...channels,
    });
  };
  const conflict = expect.objectContaining({ code: 'SURUM_CAKISMASI' });
  // Nothing is stored yet, so even version 1 is a conflict.
  expect(() => save(1, true)).toThrow(conflict);
  expect(save(null, true)).toMatchObject({ version: 1, enabled: true });
  expect(() => save(null, false)).toThrow(conflict);
  expect(save(1, false)).toMatchObject({ version: 2, enabled: false });
});
