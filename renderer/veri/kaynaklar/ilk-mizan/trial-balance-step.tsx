/*
 * Offers preview, Excel check, sync and analysis for a list of sources and shows what each source
 * yielded. The buttons hand a worker from first-reading.ts to one shared loop, which passes every
 * outcome to the host through onReading; the outcomes come back as the readings prop. A reading
 * therefore decides what is possible next: a preview opens the Excel check, and a trial balance id
 * makes a source ready for analysis. The component itself holds only the job and the source being
 * worked on.
 */
import { useState } from 'react';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { LongList } from '#kit/table/long-list.tsx';
import { goingOnWhenLocked } from '#renderer/app/api/call.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { useRefreshAfterAdding } from '../ekle/refresh.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import type { SelectionMeta } from '../sunucu/target.ts';
import { ISLEM_SURUYOR, isCancelled, useKaynakJob } from '../use-kaynak-job.ts';
import {
  analyseSource,
  type FirstReading,
  type FirstReadings,
  previewSource,
  type SourceWork,
  syncSource,
  verifySource,
} from './first-reading.ts';

interface Props {
  sources: readonly DataSource[];
  meta: SelectionMeta;
  readings: FirstReadings;
  /** Adds to what is known of one source. */
  onReading(sourceId: string, found: FirstReading): void;
}

/** Takes the first trial balance of each source, one after another; one that fails stops no other, the user stops all. */
export function TrialBalanceStep({ sources, meta, readings, onReading }: Props) {
  const job = useKaynakJob();
  const refresh = useRefreshAfterAdding();
  const [busy, setBusy] = useState<DataSource | null>(null);
  const readingOf = ({ id }: DataSource) => readings[id] ?? {};
  // Gives "Ada · 2026" for a known firm and year; without them the source's own name stands alone.
  const labelOf = ({ id, name }: DataSource) =>
    [meta[id]?.firm ?? name, meta[id]?.year].filter(Boolean).join(' · ');

  // The failed argument decides which field of the reading takes the error text. The preview also
  // sets preview to undefined, which overwrites the old one when the host merges, while the
  // analysis writes into its own field and so leaves the trial balance in place. Sorting works on
  // a copy; a source without a year counts as 0, so 2026, none, 2025 are read as none, 2025, 2026.
  async function each(
    some: readonly DataSource[],
    work: (order: SourceWork) => Promise<FirstReading>,
    failed = (error: string): FirstReading => ({ error }),
  ) {
    const found: FirstReading[] = [];
    let stopped = false;
    // A year that lacks its opening begins with the balances of the one before.
    const byYear = some.toSorted((a, b) => (meta[a.id]?.year ?? 0) - (meta[b.id]?.year ?? 0));
    const readInTurn = async () => {
      for (const source of byYear) {
        // Checked before a source is begun, so the one that was cancelled still gets its reading,
        // and those after it get none.
        if (stopped) break;
        setBusy(source);
        // The catch turns a rejection into a reading, which keeps the loop going to the next
        // source.
        const reading = await work({ source, year: meta[source.id]?.year ?? null, run: job.run }).catch(
          (error) => {
            stopped = isCancelled(error);
            return failed(errorMessage(error));
          },
        );
        // The null comes first: a success clears the error of an earlier try, while a failure's
        // own error overrides it.
        onReading(source.id, { error: null, ...reading });
        found.push(reading);
      }
    };
    await goingOnWhenLocked(readInTurn);
    setBusy(null);
    // Not awaited, so the caller gets the findings without waiting for the refresh.
    void refresh();
    return found;
  }

  // A source nobody has touched has no leftOut and is therefore included.
  const toSync = sources.filter((source) => !readingOf(source).leftOut);
  // A failed analysis leaves its message instead of "ok", so the source stays in this list and can
  // be tried again. A new sync sets the analysis to null, which brings the source back here too.
  const toAnalyse = sources.filter(
    (source) => readingOf(source).trialBalanceId && readingOf(source).analysis !== 'ok',
  );
  async function sync() {
    // A source without vouchers ends in an error reading without an id and is not counted: of
    // three sources with one such, the message says 2.
    const taken = (await each(toSync, syncSource)).filter(({ trialBalanceId }) => trialBalanceId).length;
    if (taken) notifySuccess(`${taken} kaynak için ilk mizan alındı (taslak, kaynak türü SQL).`);
  }
  // The fallback only satisfies the type, since toAnalyse holds just sources that have a trial
  // balance id.
  const analyse = () =>
    each(
      toAnalyse,
      (work) => analyseSource(work, readingOf(work.source).trialBalanceId ?? ''),
      (analysis) => ({ analysis }),
    );
  // A running job outranks the button's own reason, and it locks all the buttons because they
  // share one job.
  const action = (reason: string | null = null) =>
    ({ module: 'analiz', variant: 'outline', disabledReason: busy ? ISLEM_SURUYOR : reason }) as const;

  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap gap-2">
        <ActionButton
          permission="create"
          {...action()}
          onClick={() => each(sources, previewSource, (error) => ({ error, preview: undefined }))}
        >
          Keşfet ve mizanları önizle
        </ActionButton>
        <ActionButton
          permission="import"
          {...action(toSync.length ? null : 'Mizanı alınacak en az bir kaynak işaretleyin.')}
          onClick={sync}
        >
          Seçilenlerin mizanını al
        </ActionButton>
        <ActionButton
          permission="create"
          {...action(toAnalyse.length ? null : 'Analiz bekleyen mizan yok.')}
          onClick={analyse}
        >
          Mizanları analiz et
        </ActionButton>
      </div>
      <KaynakJobPanel jobId={job.jobId} active={job.active} title={busy ? labelOf(busy) : ''} />
      <LongList label="Kaynaklar" items={sources} keyOf={({ id }) => id} rowHeight={72}>
        {(source) => {
          const reading = readingOf(source);
          // The Excel check goes through the same loop with a list of one, so it locks the other
          // buttons as well. An answer other than "ok" gives an empty reading, which clears the
          // error and leaves the earlier comparison standing.
          return (
            <div className="grid gap-1 border-b px-3 py-2 text-sm">
              <div className="flex flex-wrap items-center gap-2">
                <CheckField
                  label={labelOf(source)}
                  className="mr-auto"
                  checked={!reading.leftOut}
                  onChange={(on) => onReading(source.id, { leftOut: !on })}
                />
                {reading.trialBalanceId && <StatusBadge label="Mizan alındı" tone="success" />}
                {reading.analysis === 'ok' && <StatusBadge label="Analiz tamamlandı" tone="success" />}
                {reading.preview && (
                  <ActionButton
                    permission="create"
                    {...action()}
                    size="sm"
                    onClick={() => each([source], verifySource)}
                  >
                    Excel ile doğrula
                  </ActionButton>
                )}
              </div>
              <Findings {...reading} />
            </div>
          );
        }}
      </LongList>
    </div>
  );
}

/**
 * The comparison is tested for true and for false separately, because without one neither sentence
 * may appear. An analysis of null or "ok" prints nothing here; other text is the reason it did not
 * run.
 */
function Findings({ preview, warnings, comparison, error, analysis }: FirstReading) {
  return (
    <div className="grid gap-1 pl-6">
      {preview && (
        <div className="flex flex-wrap items-center gap-x-2">
          <span>{formatInteger(preview.accounts)} hesap · Borç</span>
          <div>
            <Figure value={preview.totals.debitTotal} />
          </div>
          <span>· Alacak</span>
          <div>
            <Figure value={preview.totals.creditTotal} />
          </div>
        </div>
      )}
      {warnings?.map(
        eachText((warning, key) => (
          <p key={key} className="text-muted text-xs">
            {warning}
          </p>
        )),
      )}
      {comparison?.zero && <p className="text-success">Excel mizanıyla fark sıfır; eşleme doğrulandı.</p>}
      {comparison?.zero === false && (
        <p className="text-warning">
          Excel mizanıyla {comparison.compared - comparison.equal} hesapta fark var (toplam{' '}
          {formatMoneyMinor(comparison.totalAbsDiffMinor)}); hesapları Veri &gt; Kaynaklar ekranında
          inceleyin.
        </p>
      )}
      {error && (
        <p role="alert" className="text-danger">
          {error}
        </p>
      )}
      {analysis && analysis !== 'ok' && (
        <p role="alert" className="text-warning">
          {analysis}
        </p>
      )}
    </div>
  );
}
