/*
 * Imports the chosen firm-years in sequence, each as its own job, and adds their results into one
 * summary. The hook's state carries the progress and that summary, while a ref carries the wish to
 * stop. Whether the run ends, is stopped or fails, the progress is cleared and the affected
 * queries are marked stale.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import type { GmsTransfer } from '#shared/contracts/kaynak/gms-yedek.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { call, goingOnWhenLocked } from '../../../app/api/call.ts';
import { markStale } from '../../../app/api/invalidation.ts';
import type { KaynakJob } from '../use-kaynak-job.ts';

type Order = Omit<OperationInput<'gmsYedek.aktar'>, 'jobId'>;

const NOTHING: GmsTransfer = { sonuclar: [], sources: [], olusturulanSirketler: [], olusturulanDonem: 0 };

/**
 * Results and counts add up, but a source touched by several years is kept once, by id. The later
 * entry wins, so its newest state is shown.
 */
const joined = (all: GmsTransfer, one: GmsTransfer): GmsTransfer => ({
  sonuclar: [...all.sonuclar, ...one.sonuclar],
  sources: [...new Map([...all.sources, ...one.sources].map((source) => [source.id, source])).values()],
  olusturulanSirketler: [...all.olusturulanSirketler, ...one.olusturulanSirketler],
  olusturulanDonem: all.olusturulanDonem + one.olusturulanDonem,
});

/** One firm-year for each call, so that the progress counts them and a stop takes effect between two. */
export function useGmsImport(job: KaynakJob, onAktarildi?: (summary: GmsTransfer) => void) {
  const cache = useQueryClient();
  const [progress, setProgress] = useState<{ done: number; total: number } | null>(null);
  const [summary, setSummary] = useState<GmsTransfer | null>(null);
  // A ref, since the running loop must see the change at once; a state value would stay as it was
  // when the loop began.
  const stopped = useRef(false);

  const start = (order: Order): Promise<void> => goingOnWhenLocked(() => importInTurn(order));

  async function importInTurn({ secimler, ...order }: Order): Promise<void> {
    stopped.current = false;
    let all = NOTHING;
    try {
      // A year that lacks its opening begins with the balances of the one before.
      for (const [done, secim] of secimler.toSorted((a, b) => a.yil - b.yil).entries()) {
        // A stop does not break off the call in progress. With five years and a stop during the
        // second, two are imported and the summary covers both.
        if (stopped.current) break;
        setProgress({ done, total: secimler.length });
        all = joined(
          all,
          await job.run('gms-aktar', (jobId) =>
            call('gmsYedek.aktar', { ...order, secimler: [secim], jobId }),
          ),
        );
      }
      const imported = all.sonuclar.filter(({ durum }) => durum === 'aktarildi').length;
      const notify = imported ? notifySuccess : notifyInfo;
      notify(
        `${imported} firma-yıl aktarıldı, ${all.sonuclar.length - imported} tanesi aktarılmadı ya da değişmedi.`,
      );
      onAktarildi?.(all);
    } catch (error) {
      notifyError(error);
    } finally {
      // Years finished before a failure still count: if the third call fails, the results of the
      // first two are shown, though onAktarildi is not called.
      if (all.sonuclar.length) setSummary(all);
      setProgress(null);
      await markStale(cache, ['companies', 'periods', 'kaynak', 'gmsYedek']);
    }
  }

  const stop = () => {
    stopped.current = true;
  };
  return { progress, summary, start, stop };
}
