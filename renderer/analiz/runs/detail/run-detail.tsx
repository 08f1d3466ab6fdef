/*
 * Shows one run in four sections: data checks, findings, data confidence, and the basis it was
 * computed on. RunDetail asks for the summary, the ratios and the statements of the same run and
 * draws nothing of them until all three are there. The statements go to StatementTrace, which
 * wraps the findings, while the summary feeds the other sections. Section gives them a common
 * frame and Confidence lists what moved the score.
 */
import type { ReactNode } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { AnalysisRunDetail } from '#shared/contracts/analiz/analiz.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { CheckList } from '../../../veri/mizan/check-list.tsx';
import { DonemBilgisi } from '../../frame/period-basis-notice.tsx';
import { StatementTrace } from '../../frame/statement-trace.tsx';
import { RatioFindings } from './ratio-findings.tsx';

/** What a run found in the data and in the figures, and how far it can be trusted. */
export function RunDetail({ runId }: { runId: string }) {
  const detail = useApiQuery('analiz.ozet', { runId });
  const ratios = useApiQuery('analiz.oranlar', { runId });
  // The null asks for the statements of this run alone, with no run to compare them with.
  const statements = useApiQuery('analiz.tablolar', { runId, compareRunId: null });
  // The first failed query in this order is shown, and the retry repeats only that one. If another
  // has failed too, its notice appears once the first has recovered.
  const failed = [detail, ratios, statements].find(({ error }) => error);
  if (failed)
    return (
      <QueryErrorNotice
        error={failed.error}
        what="Çalıştırma ayrıntısı"
        onRetry={() => void failed.refetch()}
      />
    );
  // This has to follow the error test: a query that failed without data would otherwise leave the
  // skeleton on screen instead of the notice.
  if (!detail.data || !ratios.data || !statements.data) return <Skeleton className="h-96" />;

  // From here on the data of all three queries is known to be present, so the sections need no
  // loading state of their own.
  const { run, checks, confidence, periodBasis, versions, disclaimer } = detail.data;
  return (
    <div className="grid gap-6">
      <Section title="Veri kontrolleri">
        {run.warningReason && <Notice tone="warning">Uyarıları kabul gerekçesi: {run.warningReason}</Notice>}
        <CheckList checks={checks.map(({ checkCode, ...check }) => ({ ...check, code: checkCode }))} />
      </Section>
      <Section title="Bulgular">
        <StatementTrace view={statements.data}>
          <RatioFindings ratios={ratios.data.ratios} />
        </StatementTrace>
      </Section>
      <Section title={`Veri güveni: ${confidence.score ?? EMPTY_VALUE} / 100`}>
        <Confidence {...confidence} />
      </Section>
      <Section title="Dayanak">
        <DonemBilgisi basis={periodBasis} />
        <p className="text-muted text-sm">
          Kaynak: {run.sourceLabel ?? EMPTY_VALUE}. Sürümler: motor {versions.engine}, formüller{' '}
          {versions.formulaPack}, eşikler {versions.thresholdSet}, şablon {versions.template}.
        </p>
        <Disclaimer text={disclaimer} />
      </Section>
    </div>
  );
}

/**
 * The title serves as the visible heading and as the accessible name of the region.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="grid gap-2">
      <h3 className="font-semibold">{title}</h3>
      {children}
    </section>
  );
}

/**
 * The sign is written apart from the magnitude, so a negative number gets a typographic minus: -5
 * becomes −5, 5 becomes +5 and 0 becomes +0.
 */
const points = (delta: number) => `${delta < 0 ? '−' : '+'}${Math.abs(delta)}`;

/**
 * Takes the confidence part of the run's contract, of which it reads only the two lists. Labels
 * and actions are the React keys, so each must be unique within its list.
 */
function Confidence({ breakdown, boosts }: AnalysisRunDetail['confidence']) {
  return (
    <ul className="grid gap-1 text-sm">
      {breakdown.map(({ label, delta }) => (
        <li key={label} className="flex justify-between gap-4">
          {label}
          <span className="tabular-nums">{points(delta)}</span>
        </li>
      ))}
      {boosts.map(({ action, gain }) => (
        <li key={action} className="text-muted">
          {action} ({points(gain)} puan).
        </li>
      ))}
    </ul>
  );
}
