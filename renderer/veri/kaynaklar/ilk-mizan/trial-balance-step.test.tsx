/*
 * Checks the order in which the step reads its sources and when it stops, with a bridge that fails
 * every call, so each source that was tried shows up as one reported reading.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { TrialBalanceStep } from './trial-balance-step.tsx';

test.each([
  ['a failing source stops no other, the earlier year comes first', {}, ['2', '1']],
  ['the user stops them all', { cancelled: true }, ['2']],
])('%s', async (_, details, read) => {
  const error = { code: 'DOGRULAMA', message: 'Okunamadı.', details } as const;
  connectPage(async () => ({ ok: false, error }));
  const sources = ['1', '2'].map((id) => ({ id, name: id, companyId: 'ada' }) as DataSource);
  // The years run against the order of the list: source 2 belongs to 2025 and must be read before
  // source 1.
  const meta = { 1: { firm: 'Ada', year: 2026 }, 2: { firm: 'Ada', year: 2025 } };
  const onReading = vi.fn();
  renderInKit(<TrialBalanceStep {...{ sources, meta, onReading }} readings={{}} />, {
    permissions: ['create'],
    modules: ['analiz'],
  });
  const start = screen.getByRole('button', { name: 'Keşfet ve mizanları önizle' });
  await userEvent.click(start);
  // The button is enabled again only after the loop has ended, so the recorded calls are complete.
  await waitFor(() => expect(start).toHaveProperty('disabled', false));
  expect(onReading.mock.calls.map(([id]) => id)).toEqual(read);
});
