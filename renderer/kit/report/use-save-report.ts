/*
 * Runs a report request by name and tracks it in two states: the format being saved and the last
 * report that was saved. `uret` marks the format busy, builds the request, checks the answer
 * against the schema and then announces the result. Errors thrown on the way end in one toast.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { type GeneratedReport, reportOutputSchema } from '#shared/contracts/rapor/rapor.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import { callByName } from '../../app/api/call.ts';
import { notifyError, notifyInfo, notifySuccess } from '../messages/toasts.ts';
import { uretimIstegi } from './requests.ts';
import type { RaporKaynagi, RaporPenceresiAyarlari } from './settings.ts';

/** Saves one file at a time and tells the user how it went. */
export function useSaveReport({ baslik, openAfter = true, onKaydedildi }: RaporPenceresiAyarlari) {
  const cache = useQueryClient();
  const [busyFormat, setBusyFormat] = useState<ReportFormat | null>(null);
  const [last, setLast] = useState<GeneratedReport | null>(null);

  async function uret(kaynak: RaporKaynagi, format: ReportFormat): Promise<void> {
    // A call while a save is running is dropped silently.
    if (busyFormat) return;
    setBusyFormat(format);
    try {
      const { name, input } = uretimIstegi(kaynak, format, openAfter);
      const outcome = reportOutputSchema.parse(await callByName(name, input));
      // Other outcomes are told as a cancellation and leave `last`, the history and the callback
      // alone; `finally` still frees the busy state.
      if (outcome.status !== 'ok') return notifyInfo('Kaydetme iptal edildi; dosya oluşturulmadı.');
      setLast(outcome.report);
      // Not awaited, so the success message doesn't wait for the history to load again.
      void cache.invalidateQueries({ queryKey: ['rapor.history'] });
      notifySuccess(`${baslik} kaydedildi: ${outcome.report.fileName}`);
      onKaydedildi?.(outcome.report, format);
    } catch (error) {
      notifyError(error);
    } finally {
      setBusyFormat(null);
    }
  }
  return { uret, busyFormat, last };
}
