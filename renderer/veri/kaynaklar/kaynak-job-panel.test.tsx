/*
 * Drives the panel with fake timers through a job that ends early and one that lasts, with a stub
 * service in place of the real job calls.
 */
import { act, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LongJobStatus } from '#shared/contracts/long-job.ts';
import { KaynakJobPanel } from './kaynak-job-panel.tsx';
import { SourceServiceContext } from './source-service.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Moves the clock inside act, so timers, promises and state updates settle before the next check.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test('the panel of a reading shows after a moment, keeps its last state and goes with the job', async () => {
  const unknown: LongJobStatus = { state: 'yok', step: null, progress: null, message: null };
  const status = vi.fn(async () => unknown);
  const cancel = vi.fn(async () => {});
  const service = { jobs: { status, cancel }, readFirmInfo: vi.fn() };
  const panel = (active: boolean) => (
    <SourceServiceContext value={service}>
      <KaynakJobPanel jobId="is-1" active={active} title="Okunuyor" />
    </SourceServiceContext>
  );
  const { rerender } = render(panel(true));
  await pass(299);
  rerender(panel(false));
  await pass(1000);
  expect(screen.queryByText('Okunuyor')).toBeNull();

  // The first job ended at 299 ms and never showed; at 300 ms the panel must be there.
  rerender(panel(true));
  await pass(300);
  screen.getByText('Başlatılıyor…');
  // One good answer, then only failures: the step and the rounded progress, 0.456 as %46, must
  // come from the good one.
  status.mockResolvedValueOnce({ ...unknown, state: 'calisiyor', step: 'Firma kartı', progress: 0.456 });
  status.mockRejectedValue(new Error('Bağlantı yok'));
  await pass(1000);
  screen.getByText('Firma kartı');
  screen.getByText('%46');
  screen.getByRole('button', { name: 'İptal et' }).click();
  expect(cancel).toHaveBeenCalledWith('is-1');

  rerender(panel(false));
  expect(screen.queryByText('Okunuyor')).toBeNull();
});
