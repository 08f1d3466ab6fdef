import { rated, type SeverityMap } from '#engine/bulgu/item.ts';
import { formatMeasuredValue, ruleText } from '#shared/banka/kovenant/texts.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { CORE_CODES, findRatioDefinition } from '#shared/oran/library/library.ts';
import { toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import { scopeOf } from '../../bulgu/of-run.ts';
import { bulgulariYazGuvenli } from '../../bulgu/write.ts';
import type { Db } from '../../db/connection.ts';
import {
  type AnalysisRunRow,
  getAnalysisRun,
  latestRunRef,
  latestRunsForCompanies,
  silentRunIds,
} from '../../db/stores/analiz/analysis-runs.ts';
import { listRatioResults } from '../../db/stores/analiz/run-results.ts';
import { type CovenantRow, listCovenants } from '../../db/stores/banka/covenants.ts';
import { listTopOpenFindings } from '../../db/stores/bulgu/findings.ts';
import { extendedRatiosOfRun } from '../../oran/ratios/extended-ratios.ts';
import { ratioFromRow } from '../../oran/ratios/stored-ratio.ts';
import type { HandlerContext } from '../../router/context.ts';
import { measureCompanyCovenants } from './measure.ts';

const ONEM_KOVENANT: SeverityMap = { ihlal: 'yuksek', sinirda: 'orta' };

const keyOf = ({ id }: { id: string }) => `kovenant:${id}`;

/** A covenant that the run can't measure, as one on debt service, isn't known to be kept: its finding stays. */
export function covenantFindingsOfRun(db: Db, run: AnalysisRunRow) {
  const ratios = listRatioResults(db, run.id).map(ratioFromRow);
  const needsMore = listCovenants(db, { companyIds: [run.companyId], statuses: ['aktif'] }).some(
    ({ metricCode }) => !CORE_CODES.has(metricCode),
  );
  const extended = needsMore ? extendedRatiosOfRun(db, run) : [];
  const measured = measureCompanyCovenants(db, run, { ratios, extended }).map(
    ({ measurement }) => measurement,
  );
  const items = measured.flatMap(
    ({ id, name, bankName, metricCode, result, value, operator, threshold, figure }) =>
      rated(ONEM_KOVENANT, result, {
        anahtar: keyOf({ id }),
        title: `${name}: ${result === 'ihlal' ? 'kovenant ihlal edildi' : 'kovenant sınırda'}`,
        description: `Ölçülen değer ${formatMeasuredValue(decimalText(value), findRatioDefinition(metricCode)?.unit ?? null)}; sözleşme koşulu ${ruleText({ metricCode, operator, threshold: decimalText(threshold) })}.`,
        action: 'Kredi sözleşmesindeki bildirim ve düzeltme sürelerini kontrol edip bankayla görüşün.',
        basis: bankName ? `${bankName} kredi sözleşmesi` : null,
        figures: [{ label: 'Ölçülen değer', figure: toCappedFigureDto(figure) }],
        sourceRef: `covenants:${id}`,
      }),
  );
  return {
    sourceType: 'kovenant',
    items,
    unjudged: measured.filter(({ result }) => result === 'olculemedi').map(keyOf),
  } as const;
}

/**
 * Measures the company's covenants anew after one has changed: on its latest analysis, and wherever an earlier one still
 * has something to say of them, or will have once its archived period is restored. What is known of the old rule tells nothing of the new one.
 */
export function covenantChanged(
  { db, repo }: HandlerContext,
  { id: covenantId, companyId }: CovenantRow,
): void {
  const latest = latestRunsForCompanies(db, [companyId]).get(companyId)?.run;
  const told = listTopOpenFindings(db, { companyId, sourceTypes: ['kovenant'] }, Number.MAX_SAFE_INTEGER);
  const periodIds = told.map(({ periodId }) => periodId);
  const speaking = [...new Set([latest?.periodId, ...periodIds])].map(
    (periodId) => periodId && latestRunRef(db, companyId, periodId)?.id,
  );
  for (const id of [...speaking, ...silentRunIds(db, companyId)]) {
    const run = id && getAnalysisRun(db, id);
    if (!run) continue;
    const { unjudged, ...found } = covenantFindingsOfRun(db, run);
    bulgulariYazGuvenli(repo, {
      ...scopeOf(run),
      ...found,
      unjudged: unjudged.filter((key) => key !== keyOf({ id: covenantId })),
    });
  }
}
