/*
 * Builds the screen that lists a company's research or design expenses for one year, with the
 * deduction base that they add up to. The generator first fixes the range of days, then loads the
 * expenses, classifies them, looks for gaps and sums up the base. The same classified rows feed
 * both the summary and the filtered page, so month, project and paging filters never change the
 * base. From the summary come the warnings and the hints on what to do next. Nothing here writes
 * to the database.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type ArgeHarcamaView,
  type argeIndHarcama,
  MOST_EXPENSES_AT_ONCE,
} from '#shared/contracts/tesvik/arge/views.ts';
import type { Steps } from '#shared/data/steps.ts';
import { monthOf } from '#shared/dates/months.ts';
import { HUNDRED } from '#shared/money/decimal.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import {
  type BaseSummary,
  classifyArgeIndExpenses,
  isSettledOutside,
  summarizeBase,
  unknownBaseNote,
} from '#shared/tesvik/arge/base.ts';
import { evaluateIndicator } from '#shared/tesvik/arge/indicators.ts';
import { ARGE_IND_PARAMETERS, readArgeIndParam } from '#shared/tesvik/arge/parameters.ts';
import {
  ARGE_IND_DEDUCTION_LABELS,
  type ArgeDeductionKind,
  deductionKindOf,
} from '#shared/tesvik/arge/records.ts';
import { IF_FINISHED } from '#shared/tesvik/destek/projects.ts';
import { copiesNote } from '#shared/tesvik/invoice-copies.ts';
import { formatInteger, formatMoneyMinor, formatPercent, formatTRY } from '#shared/text/display.ts';
import { toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { lawDayOfDays, namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import {
  type ArgePeriodRow,
  listArgeIndIndicators,
  listArgeIndPeriods,
  listExpenseClasses,
  listResearchProjects,
} from '../../db/stores/tesvik/arge/records.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { listSpendingPutAway } from '../../db/stores/tesvik/destek/put-away.ts';
import { deductedWhileInZone } from '../uses.ts';
import { loadBaseGaps } from './base-gaps.ts';
import { periodDto } from './dto.ts';
import { loadExpenseContext, orderShares } from './expense-context.ts';

/**
 * `today` only stamps the answer, while `set` supplies the parameter against which the indicators
 * are judged.
 */
export interface Moment {
  today: string;
  set: ParameterSet;
}

/** The company's fiscal year, unless an annual period of it reaches into another. */
function rangeOf(
  { startDate, endDate }: Days,
  periods: readonly ArgePeriodRow[],
): { from: string; to: string } {
  const fiscal = { from: startDate, to: endDate };
  // Days are compared as text, which works for year-first dates. The first active annual period
  // that sticks out on either side replaces the whole range: with a calendar year 2025, a period
  // from 2025-07-01 to 2026-06-30 is taken as it is. One from 2025-03-01 to 2025-12-31 lies inside
  // and leaves the fiscal year in force.
  const special = periods.find(
    ({ status, periodKind, periodFrom, periodTo }) =>
      status === 'aktif' && periodKind === 'yillik' && (periodFrom < fiscal.from || periodTo > fiscal.to),
  );
  return special ? { from: special.periodFrom, to: special.periodTo } : fiscal;
}

/**
 * Takes out the row lists and the raw findings, so that the rest can be spread into the answer.
 * Rows go out as counts, and the findings reach the reader as sentences through `baseWarnings`.
 */
export const summaryDto = ({
  rows,
  unknownRows,
  base,
  copied: _c,
  doubts: _d,
  gaps: _,
  ...summary
}: BaseSummary) => ({
  ...summary,
  base: toCappedFigureDto(base),
  rowCount: rows.length,
  unknownCount: unknownRows.length,
});

/**
 * Caps unknown rows and copied invoices separately. What lies beyond the cap is still told as a
 * number.
 */
const MOST_NAMED = 3;

/** What keeps the base from being complete, by its first examples. */
export function baseWarnings(summary: BaseSummary): string[] {
  // With five unknown rows, three are named and one more sentence counts the other two. Notes of
  // rows whose base is exactly 0 come first, and the Set keeps a reason that many such rows have
  // from being repeated. Gaps and doubts aren't capped.
  const { rows, unknownRows, hasPendingGrant, copied, doubts, gaps } = summary;
  const named = unknownRows.slice(0, MOST_NAMED).map(unknownBaseNote);
  const more = unknownRows.length - named.length;
  const outside = rows.flatMap(({ baseMinor, notes }) => (baseMinor === 0 ? notes : []));
  return [
    ...new Set(outside),
    ...named,
    ...(more > 0 ? [`${formatInteger(more)} giderin daha indirim tabanına etkisi belli değil.`] : []),
    ...gaps.map(({ note }) => note),
    ...doubts,
    ...copied.slice(0, MOST_NAMED).map(({ label, copies }) => copiesNote(label, copies)),
    ...(copied.length > MOST_NAMED
      ? [`${formatInteger(copied.length - MOST_NAMED)} giderin daha faturası başka bir kayıtta da var.`]
      : []),
    ...(hasPendingGrant
      ? ['Onaylanmamış hibe başvurusu olan harcamalar var; onaylanırsa taban değişebilir.']
      : []),
  ];
}

/** A finished project that was put away takes what it has spent along. */
const putAwayWarnings = (
  db: Db,
  companyId: string,
  kind: ArgeDeductionKind,
  days: { from: string; to: string },
): string[] =>
  listSpendingPutAway(db, companyId, days).flatMap(({ code, minor, activityKind }) =>
    deductionKindOf(activityKind) === kind && minor
      ? `${code}: arşivdeki projenin dönemdeki ${formatMoneyMinor(minor)} indirime esas gideri sayılmadı. ${IF_FINISHED}`
      : [],
  );

/** Whoever signs for the base must know of which projects only a share is in it, and which have another relief. */
export function columnWarnings(
  db: Db,
  companyId: string,
  kind: ArgeDeductionKind,
  days: { from: string; to: string },
): string[] {
  const active = { companyIds: [companyId], statuses: ['aktif'] as const };
  const putAway = putAwayWarnings(db, companyId, kind, days);
  const links = listResearchProjects(db, companyId).filter(
    ({ activityKind }) => deductionKindOf(activityKind) === kind,
  );
  // Put-away projects are reported even when no linked project has this kind, so the early returns
  // hand back `putAway` instead of an empty list.
  if (!links.length) return putAway;
  const projectIds = links.map(({ projectId }) => projectId);
  const shares = orderShares(db, companyId, links);
  const inZone = deductedWhileInZone(db, companyId, days);
  if (!shares.size && !inZone.size) return putAway;
  // Only active projects are told about. A share that is not an object gives no sentence, and a
  // project can get both sentences. The share is held per hundred, so 60 is divided to 0.6 before
  // it is formatted.
  const told = listDestekProjects(db, { ...active, projectIds }).flatMap(({ id, code }) => {
    const share = shares.get(id);
    return [
      ...(typeof share === 'object'
        ? [
            `${code}: siparişe dayalı proje; giderlerinin şirkete düşen ${formatPercent(share.dividedBy(HUNDRED))} payı tabana girer.`,
          ]
        : []),
      ...(inZone.has(id)
        ? [
            `${code}: proje teknokentte de kayıtlı. Bu indirimden yararlanan, teknokent kazanç istisnasından ayrıca yararlanamaz (5746 sayılı Kanun md. 4/5); birini seçin.`,
          ]
        : []),
    ];
  });
  return [...putAway, ...told];
}

export function* buildHarcamaView(
  db: Db,
  input: InputOf<typeof argeIndHarcama>,
  moment: Moment,
): Steps<ArgeHarcamaView> {
  const { companyId, kind, year, month, projectId, onlyOpen, offset } = input;
  const ofYear = { companyIds: [companyId], kind, year };
  const periods = listArgeIndPeriods(db, ofYear);
  const range = rangeOf(namedFiscalYear(db, companyId, year), periods);
  // The expenses are loaded for the range and not for the bare year, so an annual period that
  // crosses into another year brings its own expenses along.
  const expenses = yield* loadExpenseContext(db, companyId, range);
  const baseRows = classifyArgeIndExpenses(expenses);
  yield;
  yield;
  const gaps = yield* loadBaseGaps(db, companyId, range, expenses);
  // Rows settled outside the base are left out of the sum, yet they stay in `baseRows`, because
  // the list below still shows them.
  const summary = summarizeBase(
    kind,
    baseRows.filter((row) => !isSettledOutside(row)),
    gaps,
  );
  yield;

  // Pairs expenses with their rows by index, so `baseRows` must keep the order and length of
  // `expenses`. A row without a deduction kind shows up under whichever kind was asked for.
  // `onlyOpen` keeps rows whose base is unknown, and rows without a kind that aren't settled
  // outside.
  const matching = expenses.flatMap((expense, index) => {
    const base = baseRows[index];
    const shown =
      base &&
      (base.deductionKind ?? kind) === kind &&
      (!month || monthOf(expense.expenseDate) === month) &&
      (!projectId || expense.projectId === projectId) &&
      (!onlyOpen || base.baseMinor === null || (base.deductionKind === null && !isSettledOutside(base)));
    return shown ? [{ expense, base }] : [];
  });
  // Classes are then loaded for this page alone, while `total` counts the matches before the cut.
  const page = matching.slice(offset, offset + MOST_EXPENSES_AT_ONCE);
  const classes = Map.groupBy(
    listExpenseClasses(
      db,
      page.map(({ expense }) => expense.id),
    ),
    ({ expenseId }) => expenseId,
  );
  // Takes the last class of the wanted status in the order of the listing, or null. The archived
  // one is sent only if no active one exists.
  const classOf = (expenseId: string, wanted: 'aktif' | 'arsiv') =>
    classes.get(expenseId)?.findLast(({ status }) => status === wanted) ?? null;
  const projects = listDestekProjects(db, { companyIds: [companyId] });
  const codes = new Map(projects.map(({ id, code }) => [id, code]));
  // The threshold for indicators follows the law day of the range, not today's date, so an old
  // year keeps being judged by its own rule.
  const rise = readArgeIndParam(
    moment.set,
    ARGE_IND_PARAMETERS.indicatorRise,
    lawDayOfDays(db, companyId, range),
  );
  // Finds a row of the other deduction kind. Rows without a kind count as the asked one and are
  // passed over.
  const other = baseRows.find(({ deductionKind }) => (deductionKind ?? kind) !== kind)?.deductionKind;
  const { base } = summary;
  const what = `${year} ${ARGE_IND_DEDUCTION_LABELS[kind]}`;
  return {
    asOf: moment.today,
    headline: base.value
      ? `${what} tabanı ${formatTRY(base.value)}${base.status === 'kesin' ? '' : ' (kesin değil)'}; ${formatInteger(summary.rows.length)} gider var.`
      : `${what} tabanı henüz hesaplanamıyor.`,
    attention: [...baseWarnings(summary), ...columnWarnings(db, companyId, kind, range)],
    next: nextOf(summary, periods, other && ARGE_IND_DEDUCTION_LABELS[other]),
    range,
    summary: summaryDto(summary),
    total: matching.length,
    offset,
    rows: page.map(({ expense, base: { baseMinor, notes } }) => ({
      expenseId: expense.id,
      projectId: expense.projectId,
      projectCode: codes.get(expense.projectId) ?? '—',
      label: expense.label,
      expenseDate: expense.expenseDate,
      amountMinor: expense.amountMinor,
      accountingKind: expense.accountingKind,
      activityKind: expense.activityKind,
      baseMinor,
      notes,
      classRow: classOf(expense.id, 'aktif'),
      archivedClass: classOf(expense.id, 'aktif') ? null : classOf(expense.id, 'arsiv'),
      grants: [...expense.grants],
    })),
    projects: projects.map(({ id, code, title }) => ({ id, code, title })),
    periods: periods.map(periodDto),
    indicators: listArgeIndIndicators(db, ofYear).map((indicator) => ({
      ...indicator,
      result: evaluateIndicator(indicatorOf(indicator), rise.value),
    })),
  };
}

type IndicatorRow = ReturnType<typeof listArgeIndIndicators>[number];

/**
 * Renames the stored columns to the names that `evaluateIndicator` takes.
 */
export const indicatorOf = ({ code, label, unit, previousValue, currentValue }: IndicatorRow) => ({
  code,
  label,
  unit,
  previous: previousValue,
  current: currentValue,
});

function nextOf(
  { rows, unknownRows }: BaseSummary,
  periods: readonly ArgePeriodRow[],
  /** The deduction to which expenses of the year belong, too. */
  other: string | null | undefined,
): string[] {
  const active = periods.filter(({ status }) => status === 'aktif');
  // Somebody who opened the wrong kind gets this one hint. As soon as the asked kind has a row or
  // an active period, the ordinary steps apply.
  if (other && !rows.length && !active.length)
    return [`Yılın giderleri ${other} kolunda; “İndirim kolu” alanında onu seçin.`];
  const open = active.some(({ finalizedAt }) => !finalizedAt);
  // A condition that doesn't hold leaves `false` in the list, which the filter drops. The order is
  // the order of work: expenses, classes, period, finalising.
  const steps = [
    !rows.length &&
      'Projeler ekranında proje giderlerini kaydedin ve projelerin yararlanıcı yolunu belirleyin.',
    unknownRows.length > 0 && 'Sınıfı ya da kararı eksik giderleri tamamlayın.',
    !active.length && 'İndirim hesabı için bir dönem ekleyin.',
    open && 'Dönem hesabını kontrol edip kesinleştirin.',
  ].filter((step) => typeof step === 'string');
  // Reached only when there are rows, none is unknown, and at least one period is active with all
  // active ones finalised.
  return steps.length ? steps : ['Dönem hesapları kesinleşti; gider değişirse hesabı yeniden açın.'];
}
