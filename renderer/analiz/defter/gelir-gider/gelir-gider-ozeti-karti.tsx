/*
 * Shows the income and expense summary of one period, taken from the copy of the company's
 * accounting program. Two queries tell which copies exist and what is stored; a mutation reads the
 * copy under a job whose progress the panel displays. A reading starts from the button or, when
 * allowed, once by itself, and both ways go through the same function.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { zirveKopyaKaynaklari } from '#shared/kaynak/zirve-copies.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { KaynakJobPanel } from '../../../veri/kaynaklar/kaynak-job-panel.tsx';
import { useKaynakJob } from '../../../veri/kaynaklar/use-kaynak-job.ts';
import { Sonuc } from './sonuc.tsx';

interface Props {
  period: Pick<FiscalPeriod, 'id' | 'companyId' | 'year'>;
  /** Reads the copy unasked when nothing is stored. */
  automatic: boolean;
}

/** The totals of the book as the company's accounting program has it; nothing for a company without a copy. */
export const GelirGiderOzetiKarti = (props: Props) => <PeriodCard key={props.period.id} {...props} />;

/**
 * Keyed by the period's id from outside, so another period starts with no reading result, no error
 * and no remembered attempt.
 */
function PeriodCard({ period: { id: periodId, companyId, year }, automatic }: Props) {
  const sources = useApiQuery('kaynak.liste', { companyId, includeArchived: false });
  const stored = useApiQuery('gelirGider.kayitli', { companyId, periodId });
  const reading = useApiMutation('gelirGider.ozetle');
  const job = useKaynakJob();
  const [source] = zirveKopyaKaynaklari(sources.data ?? [], year);
  // The result of a reading made here goes before the stored one, which fills in whenever the
  // mutation holds no data.
  const shown = reading.data ?? stored.data;

  // The job hands out the id that goes along with the request, and the panel follows that same id.
  // The rejection is swallowed here because the card shows reading.error itself.
  const read = (sourceId: string, zorla: boolean) =>
    // The mutation keeps the failure.
    void job
      .run('gg-ozet', (jobId) => reading.mutateAsync({ sourceId, periodId, jobId, zorla }))
      .catch(() => {});

  const mayRead = usePermission().can('create');
  // Null is the answer that nothing is stored, while undefined means no answer yet; a looser test
  // would start reading before that is known.
  const unread = automatic && mayRead && stored.data === null ? source?.id : undefined;
  // The id of the copy last read unasked. After a failure nothing is stored still, so without this
  // the same copy could be tried again; a copy with another id gets its own attempt.
  const tried = useRef<string>(undefined);
  // Lets the effect call the current read without depending on it, as that function is new on each
  // render.
  const readUnasked = useEffectEvent((sourceId: string) => read(sourceId, false));
  useEffect(() => {
    if (!unread || tried.current === unread) return;
    tried.current = unread;
    readUnasked(unread);
  }, [unread]);

  // A company whose copy is gone but whose summary is stored still gets the card; it stays away
  // when there is neither.
  if (sources.isPending || stored.isPending || (!source && !shown)) return null;
  return (
    <Card
      title="Gelir–Gider özeti (program verisi)"
      description="İşletme ve serbest meslek defterinde muhasebe fişi olmadığı için mizan çıkmaz; bu dönemin gelir ve gider defteri kayıtları programın salt okunur kopyasından toplanır."
      className="grid-cols-1 [&>header]:flex-nowrap"
      actions={
        source && (
          <ActionButton
            permission="create"
            module="analiz"
            variant={shown ? 'outline' : 'default'}
            disabled={job.active}
            onClick={() => read(source.id, Boolean(shown))}
          >
            {shown ? 'Özeti yeniden oku' : 'Gelir–gider özetini oku'}
          </ActionButton>
        )
      }
    >
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Gelir–gider defteri okunuyor" />
      {reading.error && <Notice tone="warning">{errorMessage(reading.error)}</Notice>}
      {shown && <Sonuc sonuc={shown} readable={Boolean(source)} />}
      {source && !shown && !reading.error && !job.active && (
        <p className="text-muted text-sm">
          Kaynak: {source.name}. Özeti okumak için düğmeye basın; satır, belge numarası ya da kimlik okunmaz,
          yalnız aylık toplamlar alınır.
        </p>
      )}
    </Card>
  );
}
