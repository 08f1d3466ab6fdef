/*
 * Checks which company statuses leave a firm's years open to connect.
 */
import { expect, test } from 'vitest';
import type { ScannedFirm } from '#shared/contracts/kaynak/toplu.ts';
import { openYearsOf } from './choices.ts';

test('the years of a firm are offered unless its company is closed or archived', () => {
  const offered = ([null, 'aktif', 'kapali', 'arsiv'] as const).filter((companyStatus) => {
    const firm = {
      years: [{ database: 'ADA_2025' }],
      registration: { companyStatus, connectedDatabases: [] },
    };
    // The length serves as the filter's verdict: one open year keeps the status, zero drops it.
    // Nothing is connected, so status alone decides.
    return openYearsOf(firm as unknown as ScannedFirm, new Set()).length;
  });
  expect(offered).toEqual([null, 'aktif']);
});
