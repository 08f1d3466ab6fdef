/*
 * Turns covenant measurements into findings and keeps those in step with analyses, loans and
 * covenant changes. Judging first measures the latest analysis, then goes through each run that
 * may still have something to say, drops what the latest has already settled, and hands the rest
 * to the findings writer. Measurements that couldn't be made are passed on separately, so that a
 * missing value isn't taken for a kept covenant. The scanner repeats this for active companies,
 * since the loans counted depend on the day.
 */
import { rated, type SeverityMap } from '#engine/bulgu/item.ts';
import type { CovenantMeasurement } from '#shared/banka/kovenant/measure.ts';
import { formatUnitValue, ruleText } from '#shared/banka/kovenant/texts.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { scopeOf } from '../../bulgu/of-run.ts';
import { bulgulariYazGuvenli } from '../../bulgu/write.ts';
import type { RepoContext } from '../../db/history/save.ts';
import {
  type AnalysisRunRow,
  getAnalysisRun,
  latestRunRef,
  latestRunsForCompanies,
  silentRunIds,
} from '../../db/stores/analiz/analysis-runs.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { listCovenants } from '../../db/stores/banka/covenants.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { listTopOpenFindings } from '../../db/stores/bulgu/findings.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { loansOn, measureCovenants } from './measure.ts';

/**
 * Results not named here have no severity: a kept or unmeasured covenant isn't a problem to
 * report.
 */
const ONEM_KOVENANT: SeverityMap = { ihlal: 'yuksek', sinirda: 'orta' };

/**
 * The same key names a finding and an unjudged covenant, so the writer can match the two. It holds
 * the id, not the name, and survives renaming.
 */
const keyOf = ({ id }: { id: string }) => `kovenant:${id}`;

function findingOf({
  id,
  name,
  bankName,
  metricCode,
  result,
  value,
  operator,
  threshold,
  figure,
}: CovenantMeasurement) {
  return rated(ONEM_KOVENANT, result, {
    anahtar: keyOf({ id }),
    title: `${name}: ${result === 'ihlal' ? 'kovenant ihlal edildi' : 'kovenant sınırda'}`,
    description: `${value ? `Ölçülen değer ${formatUnitValue(decimalText(value), findRatioDefinition(metricCode)?.unit)}` : 'Oranın paydası negatif, borç her eşiği aşar'}; sözleşme koşulu ${ruleText({ metricCode, operator, threshold: decimalText(threshold) })}.`,
    action: 'Kredi sözleşmesindeki bildirim ve düzeltme sürelerini kontrol edip bankayla görüşün.',
    basis: bankName ? `${bankName} kredi sözleşmesi` : null,
    figures: [{ label: 'Ölçülen değer', figure: toCappedFigureDto(figure) }],
    sourceRef: `covenants:${id}`,
  });
}

/**
 * Judges a company's covenants on its latest analysis with today's loans. An earlier period only speaks of what that one
 * can't measure, and stays open there as long as no later one has judged it. `changedId` is a covenant of whose old rule
 * nothing is to be kept, `run` an analysis that has just been made.
 */
export function judgeCovenants(
  repo: RepoContext,
  companyId: string,
  { changedId, run }: { changedId?: string; run?: AnalysisRunRow } = {},
) {
  const { db } = repo;
  // The limit is lifted because every open covenant finding counts: its period has to be visited
  // again below, or it could never close.
  const told = listTopOpenFindings(db, { companyId, sourceTypes: ['kovenant'] }, Number.MAX_SAFE_INTEGER);
  // Leaves early only if there is nothing to measure and nothing to close. A changed covenant goes
  // on regardless, as it may just have been archived.
  if (
    !changedId &&
    !told.length &&
    !listCovenants(db, { companyIds: [companyId], statuses: ['aktif'] }).length
  )
    return [];
  const latest = latestRunsForCompanies(db, [companyId]).get(companyId)?.run;
  const measuredOn = (one: AnalysisRunRow) =>
    measureCovenants(loansOn(db, localDateIso(new Date(repo.now))), [companyId], () => one).flatMap(
      ({ measurement }) => measurement ?? [],
    );
  const today = latest ? measuredOn(latest) : [];
  // Non-cash credit doesn't count as debt here, so a company with nothing but guarantees owes
  // nothing.
  const owesNothing = !listProducts(db, { companyIds: [companyId], statuses: ['aktif'] }).some(
    ({ cashNoncash }) => cashNoncash !== 'gayrinakdi',
  );
  // What was said of loans that are gone doesn't outlive them.
  const isUnknown = ({ result, notApplicable, metricCode }: CovenantMeasurement) =>
    result === 'olculemedi' && !notApplicable && !(metricCode === 'DSCR' && owesNothing);
  // Covenants on which the latest analysis has the last word. One it couldn't measure is missing
  // here, so an earlier period may still speak of it.
  const judged = new Set(today.flatMap((measurement) => (isUnknown(measurement) ? [] : measurement.id)));
  const endOf = ({ trialBalanceId }: AnalysisRunRow) => heldPeriod(db, trialBalanceId).endDate;

  // Besides the latest and the new run, periods with open findings are included, since a breach
  // there may have to be closed.
  const periodIds = new Set([latest?.periodId, run?.periodId, ...told.map(({ periodId }) => periodId)]);
  const speaking = [...periodIds].flatMap(
    (periodId) => (periodId && latestRunRef(db, companyId, periodId)?.id) || [],
  );
  return [...new Set([...speaking, ...silentRunIds(db, companyId)])].flatMap((id) => {
    const one = getAnalysisRun(db, id);
    if (!one) return [];
    const isLatest = one.id === latest?.id;
    // Say 2024 broke a covenant and 2025 keeps it: the run of 2024 ends earlier, the id is in
    // `judged`, and its measurement is filtered out, so neither an item nor an unjudged key is
    // written for it.
    const isOverruled = !isLatest && latest !== undefined && endOf(one) < endOf(latest);
    const measured = (isLatest ? today : measuredOn(one)).filter(
      (measurement) => !(isOverruled && judged.has(measurement.id)),
    );
    // A covenant that is in neither `items` nor `unjudged` counts as settled for this run. The
    // changed covenant is held out of `unjudged` for that reason: a breach of its old rule closes
    // even if the new rule can't be measured.
    return bulgulariYazGuvenli(repo, {
      ...scopeOf(one),
      sourceType: 'kovenant',
      items: measured.flatMap(findingOf),
      // What the run can't measure isn't known to be kept.
      unjudged: measured
        .filter((measurement) => isUnknown(measurement) && measurement.id !== changedId)
        .map(keyOf),
    });
  });
}

/** A loan that begins or ends on its day breaks or mends a covenant without anybody writing anything. */
export const covenantScanner: AlertScanner = {
  id: 'banka.kovenant',
  title: 'Kovenantlar',
  *scan(repo) {
    // Yields after each company, including those skipped, so a long scan can be spread out.
    for (const { id, status } of listCompanies(repo.db)) {
      if (status === 'aktif') judgeCovenants(repo, id);
      yield;
    }
    return 0;
  },
};
