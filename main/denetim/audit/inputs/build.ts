/*
 * Assembles the complete input of the audit from the books, answers, returns and history of a
 * company. `auditedPeriod` comes first: it settles the run and the period, and everything after it
 * is read for those. `booksOfRun` adds the accounts if there is a run; without one the audit still
 * gets answers, returns and balances. `buildAuditInput` puts it all together and passes on what
 * the caller needs besides the input. The long readings are generators, so a caller can pause
 * between steps.
 */
import type { AuditInput, AuditPeriod } from '#engine/denetim/audit/input.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { BANK_BALANCE_WINDOW_DAYS, HISTORY_RUN_LIMIT } from '#shared/denetim/audit/method.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { fromMinor, sumMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { sectorYearOf } from '#shared/oran/sektor/selection.ts';
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import { companyTypeOn } from '#shared/sirket/companies/company-types.ts';
import { yearlyReturnDue } from '#shared/sirket/companies/return-due.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { readDecimal } from '#shared/text/display.ts';
import { beyannameMetaOf } from '../../../analiz/context/declaration.ts';
import { periodOfStoredRun } from '../../../analiz/context/records.ts';
import {
  comparativeLinesInSteps,
  foundedWithin,
  openingLinesInSteps,
} from '../../../analiz/context/related-lines.ts';
import { resultOf } from '../../../analiz/runs/result.ts';
import type { Db } from '../../../db/connection.ts';
import { findById } from '../../../db/history/save.ts';
import { trialBalances } from '../../../db/schema/index.ts';
import {
  type AnalysisRunRow,
  findRunForCompany,
  listAnalysisRuns,
} from '../../../db/stores/analiz/analysis-runs.ts';
import { beganAmidYear, turnoversBeginOn } from '../../../db/stores/analiz/own-turnovers.ts';
import { mizanLinesInSteps } from '../../../db/stores/analiz/trial-balance-steps.ts';
import { cashlessMoves } from '../../../db/stores/belge/cashless-moves.ts';
import { donemOf } from '../../../db/stores/belge/current-ledger.ts';
import { accountsWithoutBalance, latestCashBalances } from '../../../db/stores/nakit/account-balances.ts';
import { companyYears, namedFiscalYear } from '../../../db/stores/sirket/fiscal-years.ts';
import { yilinDonemKimligi } from '../../../db/stores/sirket/periods.ts';
import { sisterAccounts } from '../../../db/stores/uyum/related-parties.ts';
import { earlierBalances } from '../../../db/stores/vergi/earlier-balances.ts';
import { partnerYear } from '../../../db/stores/vergi/year-ledger.ts';
import { listStoredSectorEntries } from '../../../oran/advanced/sector-entries.ts';
import { calistirmaCoz } from '../../../rapor/definitions/run-choice.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { requireCompany } from '../../../sirket/companies/company.ts';
import { relatedMarks } from '../../../uyum/related-parties/list.ts';
import { closedResultInSteps } from '../../../vergi/girdiler/analysis.ts';
import { answersFor } from './answers.ts';
import { filedReturns } from './filed-returns.ts';

/**
 * Asks for just the database and the clock, so code without a full request context can build an
 * audit too.
 */
export type AuditReader = Pick<HandlerContext, 'db' | 'nowDate'> & Partial<Pick<HandlerContext, 'logger'>>;

/**
 * A given run decides the period by itself; `periodId` matters for finding a run or when there is
 * none.
 */
export interface AuditScope {
  companyId: string;
  analysisRunId: string | null;
  periodId: string | null;
}

/**
 * A run asked for by id must belong to the company and be completed, else this throws. Without an
 * id, finding none is no error: `run` is null and `yok` carries the reason.
 */
function resolveRun(db: Db, { companyId, analysisRunId, periodId }: AuditScope) {
  if (!analysisRunId) {
    const found = calistirmaCoz(db, companyId, { periodId });
    return found.ok ? { run: found.run, yok: null } : { run: null, yok: found.yok };
  }
  const run = findRunForCompany(db, companyId, analysisRunId);
  if (!run) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Analiz çalıştırması bu şirkette'));
  if (run.status !== 'tamamlandi')
    throw new ZvError('DOGRULAMA', 'Bu analiz çalıştırması tamamlanmadığı için denetim riski hesaplanamaz.');
  return { run, yok: null };
}

/** The audited period: the run's, else the chosen one, else this calendar year. */
export function* auditedPeriod({ db, nowDate }: AuditReader, scope: AuditScope) {
  const company = requireCompany(db, scope.companyId);
  const { run, yok } = resolveRun(db, scope);
  const chosen = scope.periodId ? donemOf(db, company.id, scope.periodId) : undefined;
  // The run's own period wins, even if the scope names another one.
  const fiscal = run ? periodOfStoredRun(db, run) : chosen;
  const year = fiscal?.year ?? nowDate.getFullYear();
  const named = namedFiscalYear(db, company.id, year);
  // With neither run nor chosen period, the whole fiscal year of that name is audited.
  const { startDate: firstDay, endDate } = fiscal ?? named;
  // A new company has no returns or statements of the months before it.
  const foundedOn = fiscal && foundedWithin(db, fiscal);
  // A company founded on 2024-03-10 within a period from 2024-01-01 is audited from 2024-03-10.
  // `firstDay` keeps 2024-01-01, which is still needed below.
  const startDate = foundedOn ?? firstDay;
  const mizan = run && findById({ db }, trialBalances, run.trialBalanceId);
  const years = companyYears(db, company.id);
  const fiscalYear = fiscal ? years.fiscalYearOf(fiscal) : named;
  // `opensYear` compares `firstDay` and not `startDate`; otherwise the first period of a new
  // company wouldn't count as opening its year. `partLabel` joins the first and last month of a
  // period within the year and is null for one that closes it, and it decides which answers are
  // picked. The turnovers begin where the trial balance says, except for a company founded within
  // the period, whose start date is used.
  const period: AuditPeriod = {
    year,
    interimMonths: monthsOfDays({ startDate, endDate }),
    startDate,
    endDate,
    turnoversFrom: mizan && !foundedOn ? turnoversBeginOn(db, mizan) : startDate,
    ...(mizan && beganAmidYear(db, mizan) && { mayLackFirstMonths: true }),
    opensYear: firstDay === fiscalYear.startDate,
    returnDue: yearlyReturnDue(fiscalYear.endDate, companyTypeOn(company, fiscalYear.endDate)),
    taxDay: lawDayWithin(fiscalYear, endDate),
    label: run?.periodLabel ?? String(year),
    partLabel: fiscal && !years.closesYear(fiscal) ? `${monthOf(startDate)}/${monthOf(endDate)}` : null,
  };
  // Without a fiscal period the id of the year's own period is tried, and null is left if there is
  // none.
  const known = yield* answersFor(
    db,
    company.id,
    fiscal?.id ?? yilinDonemKimligi(db, company.id, year) ?? null,
    period,
  );
  // `periodId` stays null when no period was settled, without the fallback used just above, so
  // `buildAuditInput` applies that fallback again for the returns.
  return { company, run, period, periodId: fiscal?.id ?? null, calistirmaYok: yok, ...known };
}

/** Each fiscal year as its latest run stored it, a short first or last one too. */
function history(db: Db, companyId: string, audited: AuditPeriod): AuditInput['history'] {
  const { closesYear, fiscalYearOf } = companyYears(db, companyId);
  const { endDate } = fiscalYearOf(audited);
  // Takes completed runs of periods that close a year, up to the end of the audited fiscal year.
  // The result of half a year would otherwise stand beside those of full years.
  const years = listAnalysisRuns(db, { companyIds: [companyId] }).filter(
    ({ run, period }) => run.status === 'tamamlandi' && period.endDate <= endDate && closesYear(period),
  );
  // Compares each run with the one before it in the list, so runs of a period must lie side by
  // side with the latest first. Runs 3, 2 and 1 of 2023 followed by run 2 of 2022 leave run 3 and
  // run 2. The limit is applied afterwards, so it counts years and not runs.
  return years
    .filter(({ period }, index) => period.id !== years[index - 1]?.period.id)
    .slice(0, HISTORY_RUN_LIMIT.value)
    .map(({ run, period }) => ({
      year: period.year,
      label: run.periodLabel,
      netResult: readDecimal(resultOf(run).totals?.netKar),
    }));
}

/** Currencies are never mixed, and not converted here. A part of the accounts would differ from correct books. */
function bankBalance(db: Db, companyId: string, to: string): AuditInput['bankBalance'] {
  // A balance without a bank is cash on hand, which account 102 doesn't hold.
  const from = addDays(to, -BANK_BALANCE_WINDOW_DAYS.value);
  const rows = latestCashBalances(db, { companyIds: [companyId], to })
    .filter(({ bankAccountId, bankId, balanceDate }) => (bankAccountId ?? bankId) && balanceDate >= from)
    // Nothing is left on an account that was closed.
    .filter(({ closedFrom, totalMinor }) => closedFrom === null || totalMinor !== 0)
    .sort((a, b) => compareKeys(b.balanceDate, a.balanceDate));
  // The rows are sorted from new to old, so the first one gives the date shown for the total.
  const [newest] = rows;
  // A single balance in another currency gives up the whole total. Null means that there is no
  // usable total, which isn't the same as a balance of zero.
  if (!newest || rows.some(({ currency }) => currency !== 'TRY')) return null;
  if (accountsWithoutBalance(db, companyId, rows, to).length) return null;
  return {
    total: fromMinor(sumMinor(rows.map(({ totalMinor }) => totalMinor))),
    date: newest.balanceDate,
    accountCount: rows.length,
    sources: rows.map(({ id, balanceDate: date, totalMinor }) =>
      src('bakiye', id, `Banka bakiyesi (${date})`, {
        amount: fromMinor(totalMinor),
        date,
        table: 'account_balances',
      }),
    ),
  };
}

/**
 * Reads the accounts of a run: its own lines, those of the year before, the opening lines and the
 * return that belongs to it. A trial balance without lines gives null for `current`, not an empty
 * list.
 */
function* booksOfRun(db: Db, run: AnalysisRunRow, label: string) {
  const lines = yield* mizanLinesInSteps(db, run.trialBalanceId);
  const stored = resultOf(run);
  const previous = yield* comparativeLinesInSteps(db, run, stored);
  const mizan = findById({ db }, trialBalances, run.trialBalanceId);
  // If the run compared with is also the one stored as the opening, its lines are used again and
  // not read twice. The test for `previous?.run` comes first, as two missing ids would otherwise
  // count as equal.
  const opensWithPrevious = previous?.run && previous.run.id === stored.periodBasis?.openingRunId;
  // An older year is dropped from `previous` but can still serve as `opening`, since that depends
  // on `opensWithPrevious` alone.
  return {
    current: lines.length ? { lines, label } : null,
    // The growth of several years would pass for that of one.
    previous: previous?.isOlder ? null : previous,
    opening: opensWithPrevious ? previous : yield* openingLinesInSteps(db, run, stored),
    filed: beyannameMetaOf(db, run.companyId, run.periodId, mizan?.headerMetaJson ?? null),
    cashlessMoves: mizan ? cashlessMoves(db, mizan) : [],
  };
}

export function* buildAuditInput(ctx: AuditReader, scope: AuditScope) {
  const { db } = ctx;
  const { company, run, period, answers, sources, ...rest } = yield* auditedPeriod(ctx, scope);
  const analysisLabel = run && `${run.periodLabel} · sürüm ${run.runNo}`;
  // Without a run the empty object lets each default apply. `analysisLabel` is tested as well
  // because the type doesn't tell that it is set whenever `run` is.
  const {
    current = null,
    previous = null,
    opening = null,
    filed,
    cashlessMoves: moves = [],
  } = run && analysisLabel ? yield* booksOfRun(db, run, analysisLabel) : {};
  const returns = filedReturns(
    db,
    company.id,
    rest.periodId ?? yilinDonemKimligi(db, company.id, period.year) ?? null,
    period,
  );
  // The return linked to the run's books is cited if there is one; otherwise those found for the
  // year are.
  const filedRefs = filed?.declarationId
    ? [src('kayit', filed.declarationId, filed.label ?? 'Beyanname', { table: 'declarations' })]
    : returns.annualRefs;
  const closed = run && (yield* closedResultInSteps(db, company.id, { runId: run.id }));
  // Read once and handed to both `partnerYear` and `earlierBalances`, so the two judge by the same
  // related parties.
  const marks = relatedMarks(db, { companyId: company.id, startDate: period.startDate });
  // A closed result that is doubted goes in as null, not as a figure. Partner movements need the
  // lines of a run, while earlier balances are read without one. Sector entries must be active and
  // not later than the sector year of the period's end. In the sources, the returns found are
  // added after the user's own `beyan_uyum` answer, so both stay visible.
  const input: AuditInput = {
    today: localDateIso(ctx.nowDate),
    period,
    company,
    current,
    closedProfit: closed && !closed.isDoubted ? closed.profit.value : null,
    previous,
    opening,
    foundedOn: foundedWithin(db, { companyId: company.id, ...period }),
    cashlessMoves: moves,
    marks,
    sisterAccounts: sisterAccounts(
      db,
      { companyId: company.id, startDate: period.startDate },
      current?.lines ?? [],
    ),
    partnerYear:
      run && current
        ? yield* partnerYear(db, { ...period, id: run.periodId, companyId: company.id }, marks)
        : null,
    earlierBalances: earlierBalances(db, { ...period, companyId: company.id }, marks),
    answers,
    beyanname: filed?.meta ?? null,
    filed: returns.filed,
    history: history(db, company.id, period),
    sector: listStoredSectorEntries(ctx, company.id)
      .filter(({ status, year }) => status === 'aktif' && year <= sectorYearOf(period.endDate))
      .map((entry) => ({ ...entry, average: readDecimal(entry.average), median: readDecimal(entry.median) })),
    bankBalance: bankBalance(db, company.id, period.endDate),
    answerSources: {
      ...sources,
      kv_beyanname: filedRefs,
      beyan_uyum: [...(sources.beyan_uyum ?? []), ...returns.otherRefs],
    },
  };
  // `rest` carries the period id, the reason for a missing run, the compared fields and the filed
  // months to the caller, outside the input itself.
  return { ...rest, input, company, analysisRunId: run?.id ?? null, analysisLabel };
}
