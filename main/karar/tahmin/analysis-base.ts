// An analysis run's stored statements as the base year of a forecast.

import { lacksBalances } from '#shared/analiz/snapshot/amounts.ts';
import { SECTION_ITEM_CODES } from '#shared/analiz/tablolar/chart/sections.ts';
import { UNREFLECTED_COSTS_ITEM_CODE } from '#shared/analiz/tablolar/item-codes.ts';
import { NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { BASE_FIELDS, type BaseValues, FORECAST_BASE_LABELS } from '#shared/karar/tahmin/input.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Basis } from '#shared/money/settled.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { type StoredLine, storedLines } from '../../analiz/views/stored-lines.ts';
import type { Db } from '../../db/connection.ts';
import {
  findRunForCompany,
  listAnalysisRuns,
  type RunOfPeriod,
} from '../../db/stores/analiz/analysis-runs.ts';
import { listStatements, runsWithStatements } from '../../db/stores/analiz/run-results.ts';

/**
 * Both reasons are also used as the start of a longer message, so each must remain a full
 * sentence.
 */
const NO_ANALYSIS = 'Bu şirkette tamamlanmış bir analiz çalıştırması yok.';
const NO_INCOME_STATEMENT = 'Tamamlanmış analiz çalıştırmalarında gelir tablosu yok (kesin mizan).';

/** The runs that have both statements, the latest period first, or why there is none. */
export function listForecastRuns(db: Db, companyId: string): { runs: RunOfPeriod[]; reason: string | null } {
  // Filtering keeps the store's order, on which callers that take the first match depend.
  const completed = listAnalysisRuns(db, { companyIds: [companyId] }).filter(
    ({ run }) => run.status === 'tamamlandi',
  );
  const ids = completed.map(({ run }) => run.id);
  // The inner call narrows the runs to those with a balance sheet, the outer one to those that
  // also have an income statement. The ids go into a set, and the runs are picked from the
  // completed list so that its order is kept.
  const usable = new Set(runsWithStatements(db, runsWithStatements(db, ids, 'bilanco'), 'gelir_tablosu'));
  const runs = completed.filter(({ run }) => usable.has(run.id));
  if (runs.length) return { runs, reason: null };
  // A reason is given exactly when the list is empty: three completed runs of which none has both
  // statements give the income statement reason, no completed run gives the other.
  return { runs, reason: completed.length ? NO_INCOME_STATEMENT : NO_ANALYSIS };
}

/**
 * Turns statement lines into the forecast's base values, in minor units. A line that is missing or
 * has no value counts as zero.
 */
function forecastBaseFromStatements(lines: readonly StoredLine[], financeExpense: number | null): BaseValues {
  // Codes must match exactly, so a section's code takes its own line and not the groups beneath
  // it; otherwise the remainders further down would count amounts twice.
  const sum = (...codes: string[]) =>
    lines
      .filter(({ itemCode }) => codes.includes(itemCode))
      .reduce((total, { figure }) => total + decimalToMinor(D(figure.value ?? 0)), 0);
  // Turns the sign round: a line of -500 becomes a cost of 500. Subtracting from 0 also keeps an
  // absent cost at 0, where a plain minus would give negative zero.
  const cost = (code: string) => 0 - sum(code);
  const { DONEN, DURAN, KVYK, UVYK, OZKAYNAK } = SECTION_ITEM_CODES;
  const groups = {
    cash: sum(`${DONEN}.10`, `${DONEN}.11`),
    receivables: sum(`${DONEN}.12`),
    inventory: sum(`${DONEN}.15`),
    fixedAssetsNet: sum(`${DURAN}.25`, `${DURAN}.26`),
    payables: sum(`${KVYK}.32`),
    shortDebt: sum(`${KVYK}.30`),
    longDebt: sum(`${UVYK}.40`),
  };
  // The "other" values are what remains of a section after its named groups, so the parts add up
  // to the section's line. Current assets of 1000 with cash 200, receivables 300 and inventory 100
  // leave 400. A remainder may be negative. The finance expense handed in goes before the
  // statement line, even when it is 0; only null falls back.
  return {
    netSales: sum('GT.NET_SATIS'),
    cogs: cost('GT.SMM'),
    opex: cost('GT.FAAL_GID'),
    otherOperatingNet: sum('GT.DIGER_GELIR', 'GT.DIGER_GIDER', 'GT.OD_GELIR', 'GT.OD_GIDER'),
    finGider: financeExpense ?? cost('GT.FIN_GIDER'),
    ...groups,
    otherCurrentAssets: sum(DONEN) - groups.cash - groups.receivables - groups.inventory,
    otherAssets: sum(DURAN) - groups.fixedAssetsNet,
    otherShortLiab: sum(KVYK) - groups.payables - groups.shortDebt,
    otherLongLiab: sum(UVYK) - groups.longDebt,
    equity: sum(OZKAYNAK),
  };
}

/**
 * Finds the chosen run among the usable ones or throws an error tied to a form field: 'base' when
 * the company has no usable run at all, 'runId' when just this choice fails.
 */
function requireForecastRun(db: Db, companyId: string, runId: string): RunOfPeriod {
  const { runs, reason } = listForecastRuns(db, companyId);
  if (reason) throw fieldError('base', `${reason} Temel değerleri elle girin.`);
  const chosen = runs.find(({ run }) => run.id === runId);
  if (chosen) return chosen;
  // This second lookup serves only the wording: a run that exists and isn't archived gets a
  // different message from one that isn't found.
  const other = findRunForCompany(db, companyId, runId);
  throw fieldError(
    'runId',
    other && !other.archivedAt
      ? 'Seçilen analiz çalıştırmasında gelir tablosu yok (kesin mizan). Gelir tablosu üretilmiş bir çalıştırma seçin.'
      : 'Seçilen analiz çalıştırması bu şirkette bulunamadı. Listeden bir çalıştırma seçin.',
  );
}

/** What a forecast takes of a period's latest run that has both statements; none when the period has no such run. */
export function periodBase(
  db: Db,
  companyId: string,
  periodId: string,
): { run: RunOfPeriod['run']; basis: Basis } | null {
  // The list has the latest run first, so the first match is the one wanted for the period.
  const latest = listForecastRuns(db, companyId).runs.find(({ run }) => run.periodId === periodId);
  return latest ? { run: latest.run, basis: basisOfValues(valuesOfRun(db, latest.run)) } : null;
}

/**
 * Keys are the labels and values the formatted amounts. A change to a label or to the money format
 * therefore gives a different basis for the same figures.
 */
export const basisOfValues = (values: BaseValues): Basis =>
  Object.fromEntries(
    BASE_FIELDS.map((field) => [FORECAST_BASE_LABELS[field], formatMoneyMinor(values[field])]),
  );

/**
 * Joins the lines of both statements into one list, as the item codes tell them apart; a statement
 * that isn't there adds nothing.
 */
function valuesOfRun(db: Db, run: RunOfPeriod['run']): BaseValues {
  const financeExpense = resultOf(run).snapshot?.financeExpense;
  return forecastBaseFromStatements(
    [...(storedLines(db, run.id, 'bilanco') ?? []), ...(storedLines(db, run.id, 'gelir_tablosu') ?? [])],
    financeExpense ? decimalToMinor(financeExpense) : null,
  );
}

/**
 * Gives the base values of a chosen run, with notes on their origin and warnings about their
 * limits. Warnings don't stop the forecast; only a run that can't be used throws.
 */
export function resolveAnalysisBase(db: Db, companyId: string, runId: string, baseYear: number) {
  const { run, period } = requireForecastRun(db, companyId, runId);
  const income = storedLines(db, run.id, 'gelir_tablosu') ?? [];
  // Only the balance sheet's flag matters here, since it is the sheet that holds the derived
  // result for the period.
  const derivedResult = listStatements(db, run.id).some(
    ({ type, hasSyntheticPnl }) => type === 'bilanco' && hasSyntheticPnl,
  );
  // The line of unreflected costs counts by its presence alone. Other lines count when their
  // figure is estimated, but totals are passed over.
  const estimatedIncome = income.some(
    ({ itemCode, isTotal, figure }) =>
      itemCode === UNREFLECTED_COSTS_ITEM_CODE || (!isTotal && figure.status === 'tahmini'),
  );
  // Each warning is either its text or false, and the filter drops the false ones. A period of 9
  // months is warned about and one of 12 is not; the amounts are left as they are in both cases.
  return {
    values: valuesOfRun(db, run),
    notes: [
      `Temel dönem: ${run.periodLabel} analiz çalıştırması (sürüm ${run.runNo}); bilanço ve gelir tablosu bu çalıştırmanın kayıtlı tablolarından alındı.`,
    ],
    warnings: [
      lacksBalances(resultOf(run).snapshot) && `${NO_BALANCE_SHEET} Projeksiyon onları sıfır sayar.`,
      period.interimMonths < 12 &&
        `Analiz dönemi ${period.interimMonths} aylıktır; gelir tablosu yıllıklandırılmadı ve projeksiyon bu tutarları yıllık satış sayar. Yıllık bir dönem seçin veya temel değerleri elle girin.`,
      period.year !== baseYear &&
        `Baz yıl (${baseYear}) analiz çalıştırmasının dönem yılından (${period.year}) farklı; projeksiyon yılları bu baz yıla göre adlandırılır.`,
      derivedResult &&
        'Analiz bilançosu açık gelir/gider hesaplarından türetilen dönem sonucunu içeriyor (tahmini); kesin mizanla doğrulanmalıdır.',
      estimatedIncome &&
        'Analiz gelir tablosu yansıtılmamış maliyet satırını içeriyor (tahmini); baz dönem kârı gerçeği tam yansıtmayabilir.',
    ].filter((warning) => warning !== false),
  };
}
