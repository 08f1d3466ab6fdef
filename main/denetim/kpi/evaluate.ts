/*
 * Compares a company's measured ratios with the thresholds that its users have set, and turns
 * breaches into findings and alerts. Everything ends in evaluateKpiAlerts, which gets its ratios
 * from the caller, from the stored values of one run, or from the scanner that goes through the
 * active companies. Findings belong to the period of the judged run, whereas the last measured
 * value and the alert speak for the company now and follow its latest run only. If no run is left,
 * forgetMeasurements clears both.
 */
import { type FindingItem, kaynakliSayi } from '#engine/bulgu/item.ts';
import { KPI_OPERATOR_LABELS } from '#shared/denetim/kpi.ts';
import { D } from '#shared/money/decimal.ts';
import { figureUnitOf } from '#shared/oran/definitions/definition.ts';
import { isUntold } from '#shared/oran/evaluation/untold.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { toTurkishLower } from '#shared/text/folding.ts';
import { ratioAndThreshold } from '#shared/text/ratio-value.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { upsertAlert } from '../../bildirim/raise.ts';
import { scopeOf } from '../../bulgu/of-run.ts';
import { bulgulariYazGuvenli } from '../../bulgu/write.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { type AnalysisRunRow, latestRunsForCompanies } from '../../db/stores/analiz/analysis-runs.ts';
import { listRatioValuesForRuns } from '../../db/stores/analiz/run-results.ts';
import { currentBooksLackOpening } from '../../db/stores/belge/journal-opening.ts';
import { resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { listOpenFindingsOfRef, setFindingStatus } from '../../db/stores/bulgu/findings.ts';
import { type KpiAlertRow, listKpiAlerts, recordKpiEvaluation } from '../../db/stores/denetim/kpi-alerts.ts';
import { getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';

const ONEM_KPI_ALARMI = 'orta';

/**
 * Raising and resolving must name the same source, otherwise an alert could not be found again to
 * be closed.
 */
export const kpiAlertSource = (id: string) =>
  ({ kind: 'kpi', entityTable: 'kpi_alerts', entityId: id }) as const;
/**
 * Both conditions are needed: an archived KPI may still have its active flag set.
 */
export const isWatching = ({ status, active }: KpiAlertRow): boolean => active && status === 'aktif';
/**
 * Anything other than 'gt' counts as 'lt'. The result is also the name of the decimal method that
 * makes the comparison, so it can't be renamed freely.
 */
export const operatorOf = ({ operator }: KpiAlertRow) => (operator === 'gt' ? 'gt' : 'lt');

/**
 * A code that the library doesn't know is shown as its own name with the unit 'kat', so an old KPI
 * still gives a readable text.
 */
export const ratioMeta = (code: string): { name: string; unit: string } =>
  findRatioDefinition(code) ?? { name: code, unit: 'kat' };

/** In every period; tells how many there were. */
export function kpiAlarminBulgulariniCoz(
  repo: RepoContext,
  { companyId, id }: KpiAlertRow,
  reason: string,
): number {
  // This reference must stay the same as the sourceRef that breachOf writes, or the findings are
  // no longer found.
  const open = listOpenFindingsOfRef(repo.db, companyId, 'kpi', `kpi_alerts:${id}`);
  for (const finding of open) setFindingStatus(repo, finding, 'cozuldu', reason);
  return open.length;
}

/**
 * Holds neither run nor value, so a KPI has the same key in every analysis, whether it is reported
 * as breached or as unjudged.
 */
const keyOf = ({ id }: KpiAlertRow): string => `kpi:${id}`;

function breachOf(kpi: KpiAlertRow, { periodLabel, runNo }: AnalysisRunRow, value: string): FindingItem {
  const { name, unit } = ratioMeta(kpi.ratioCode);
  const [measured, threshold] = ratioAndThreshold(unit, value, kpi.threshold);
  const condition = `${toTurkishLower(KPI_OPERATOR_LABELS[operatorOf(kpi)])} ${threshold}`;
  return {
    anahtar: keyOf(kpi),
    severity: ONEM_KPI_ALARMI,
    title: `${name} KPI eşiği aşıldı`,
    description: `${periodLabel} analizinde (sürüm ${runNo}) ${name} ${measured} oldu; eşik "${condition}".`,
    action:
      'Oranın neden eşiği aştığını Oranlar ve Yorumlar ekranında inceleyin; eşik bilinçli ise KPI eşiğini güncelleyin.',
    basis: 'Kullanıcının tanımladığı KPI eşiği (Trend ve KPI Alarmları).',
    figures: [
      kaynakliSayi(name, value, figureUnitOf(unit), {
        table: 'kpi_alerts',
        id: kpi.id,
        label: `KPI eşiği · ${name}`,
      }),
    ],
    sourceRef: `kpi_alerts:${kpi.id}`,
  };
}

/** An alarm tells how the company stands now: an old year that is analysed later neither raises nor ends one. */
function speaksForNow(db: Db, { id, companyId }: AnalysisRunRow): boolean {
  const latest = latestRunsForCompanies(db, [companyId]).get(companyId)?.run.id;
  // A company without a counted latest run has nothing newer to contradict this one, so the run
  // may speak.
  return latest === undefined || latest === id;
}

/**
 * Whatever isUntold needs to decide, plus the code and the value.
 */
type MeasuredRatio = Parameters<typeof isUntold>[0] & { code: string; value: string | null };

/** Judges a run by its company's thresholds; tells how many alerts were opened. */
export function evaluateKpiAlerts(
  repo: RepoContext,
  run: AnalysisRunRow,
  ratios: readonly MeasuredRatio[],
): number {
  const { id: runId, companyId, periodId } = run;
  // With the opening entry missing from the books, no ratio is taken as measured. The map stays
  // empty, so each watched KPI becomes unjudged and none is breached.
  const isWhole = !currentBooksLackOpening(repo.db, companyId, periodId);
  const companyCode = getCompany(repo.db, companyId)?.code ?? 'Şirket';
  const measured = new Map((isWhole ? ratios : []).map((ratio) => [ratio.code, ratio]));
  const items: FindingItem[] = [];
  const unjudged: string[] = [];
  const isCurrent = speaksForNow(repo.db, run);
  let opened = 0;
  for (const kpi of listKpiAlerts(repo.db, { companyIds: [companyId] })) {
    if (!isWatching(kpi)) {
      // Closes the findings of every period, not only of this run's, since the KPI itself is no
      // longer watched.
      kpiAlarminBulgulariniCoz(repo, kpi, 'KPI eşiği pasif ya da arşivde olduğu için bulgu çözüldü sayıldı.');
      continue;
    }
    const ratio = measured.get(kpi.ratioCode);
    const value = ratio?.value ?? null;
    // Being judged and having a value are separate things: a ratio without a value that isn't
    // untold still counts as judged, and as not breached.
    const isJudged = ratio !== undefined && !isUntold(ratio);
    if (!isJudged) unjudged.push(keyOf(kpi));
    // The comparison is strict. With 'lt' and a threshold of 1.5, a value of 1.4 is a breach and
    // 1.5 is not.
    const triggered = value !== null && D(value)[operatorOf(kpi)](kpi.threshold);
    const item = triggered && breachOf(kpi, run, value);
    if (item) items.push(item);
    // From here on only the present state is touched. An older run has already added its finding
    // or unjudged key above, and those still go to its own period.
    if (!isCurrent) continue;
    // Without a breach lastTriggeredAt is left out altogether, not sent as null; only
    // forgetMeasurements sends null.
    recordKpiEvaluation(repo.db, kpi.id, {
      lastRunId: runId,
      lastValue: value,
      ...(triggered && { lastTriggeredAt: repo.now }),
    });
    // Three outcomes: a breach raises or renews the alert, a judged ratio within its threshold
    // resolves it, and an unjudged one leaves it as it is, because a missing measurement doesn't
    // show that the breach is over.
    if (item) {
      const title = `${companyCode} · ${item.title}`;
      const body = `${item.description} Ayrıntı için Analiz > Oranlar > Trend ve KPI Alarmları ekranını açın.`;
      opened += upsertAlert(repo, {
        ...kpiAlertSource(kpi.id),
        severity: 'uyari',
        companyId,
        title,
        body,
        causes: periodId,
      });
    } else if (isJudged) resolveAlerts(repo, kpiAlertSource(kpi.id), 'KPI koşulu son analizde sağlanmadı');
  }
  // Written once after the loop with the full picture: a watched KPI that is in neither list was
  // judged and found within its threshold.
  bulgulariYazGuvenli(repo, { ...scopeOf(run), sourceType: 'kpi', items, unjudged });
  return opened;
}

/**
 * Stored rows call the code ratioCode; the rest of the row passes through unchanged.
 */
const toMeasured = ({ ratioCode: code, ...ratio }: ReturnType<typeof listRatioValuesForRuns>[number]) => ({
  ...ratio,
  code,
});

/** The same by the ratios that the run stored. */
export const evaluateStoredKpis = (repo: RepoContext, run: AnalysisRunRow): number =>
  evaluateKpiAlerts(repo, run, listRatioValuesForRuns(repo.db, [run.id]).map(toMeasured));

/** No analysis of the company counts any more: nothing is measured, so nothing is breached. */
function forgetMeasurements(repo: RepoContext, companyId: string): void {
  for (const { id, lastRunId } of listKpiAlerts(repo.db, { companyIds: [companyId] })) {
    // A KPI without a last run has nothing to forget, so repeated scans don't write the same nulls
    // again.
    if (!lastRunId) continue;
    recordKpiEvaluation(repo.db, id, { lastRunId: null, lastValue: null, lastTriggeredAt: null });
    resolveAlerts(
      repo,
      kpiAlertSource(id),
      'KPI’nin ölçüldüğü analiz geri çekildi ya da dönemi arşive alındı',
    );
  }
}

/** After the company's latest run has been withdrawn the one before it speaks, or none. */
export function evaluateCurrentKpis(repo: RepoContext, companyId: string): void {
  // The latest run is looked up at the time of the call, so the withdrawal must already be stored.
  const run = latestRunsForCompanies(repo.db, [companyId]).get(companyId)?.run;
  if (run) evaluateStoredKpis(repo, run);
  else forgetMeasurements(repo, companyId);
}

export const kpiAlertScanner = (): AlertScanner => ({
  id: 'analiz.kpi',
  title: 'KPI alarmları',
  scan(repo) {
    const { db } = repo;
    const companyIds = listCompanies(db)
      .filter(({ status }) => status === 'aktif')
      .map(({ id }) => id);
    // The Set names a company once however many KPIs it has; otherwise its run would be judged
    // several times and its findings rewritten each time.
    const watched = new Set(
      listKpiAlerts(db, { companyIds })
        .filter(isWatching)
        .map(({ companyId }) => companyId),
    );
    const latest = latestRunsForCompanies(db, [...watched]);
    // These companies have no run in the reduce below, so their old values and alerts have to be
    // cleared here.
    for (const companyId of watched) if (!latest.has(companyId)) forgetMeasurements(repo, companyId);
    const runs = [...latest.values()].map(({ run }) => run);
    // Reads the ratios of all runs in one query and groups them by run, instead of asking once for
    // each company.
    const ratios = Map.groupBy(
      listRatioValuesForRuns(
        db,
        runs.map(({ id }) => id),
      ),
      ({ runId }) => runId,
    );
    // Adds up the opened alerts of all runs. A run without stored ratios gets an empty list, which
    // leaves its KPIs unjudged and their alerts untouched.
    return runs.reduce(
      (opened, run) => opened + evaluateKpiAlerts(repo, run, (ratios.get(run.id) ?? []).map(toMeasured)),
      0,
    );
  },
});
