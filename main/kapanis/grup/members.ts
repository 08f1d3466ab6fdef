// Which books of each company belong into its group's: the balances of one day, the income of the same months.
import { NO_OPENING } from '#engine/analiz/open-books.ts';
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { incomeIsClosed } from '#shared/kapanis/grup/combine-lines.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { UNKNOWN_END } from '#shared/sirket/periods/company-life.ts';
import { FOUNDING_DAY_PLACE } from '#shared/sirket/periods/company-months.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { contains } from '#shared/sirket/periods/year-days.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { partyKey } from '#shared/text/party-key.ts';
import { runLinesInSteps } from '../../analiz/context/related-lines.ts';
import type { Db } from '../../db/connection.ts';
import { noteBooks } from '../../db/noted-books.ts';
import {
  type AnalysisRunRow,
  latestRunForPeriod,
  newerDraftTrialBalance,
} from '../../db/stores/analiz/analysis-runs.ts';
import { isSaidInLira, namedBooksLackOpening } from '../../db/stores/belge/journal-opening.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { heldBy, linesUntil, namedBooks, periodUntil } from './books-until.ts';

const COMPANIES_AT_ONCE = 10;
const INCOME_ACCOUNTS = ['6', '7'];
/** In other companies. */
const SHARES = ['242', '245'];

const SLOT_NOTES = {
  hazir: 'Son çalıştırma kullanıldı.',
  donem_yok: 'Bu dönem tanımlı değil.',
  calistirma_yok: 'Bu dönem için analiz çalıştırması yok.',
} as const;

type Known = FiscalPeriodRow | undefined;

/** A saved report of the group rests on them, also where no statement of the company's own is shown. */
function* linesOfRun(db: Db, period: FiscalPeriodRow, run: AnalysisRunRow): Steps<ParsedMizanLine[]> {
  noteBooks(run.id);
  const lines = yield* runLinesInSteps(db, run);
  return (yield* linesUntil(db, period, lines, period.endDate)) ?? lines;
}

/** Corrected books came that nobody has analysed yet. */
const isOutdated = (db: Db, { companyId, periodId }: AnalysisRunRow): boolean =>
  newerDraftTrialBalance(db, companyId, periodId) !== undefined;

/** It begins with its company, in whichever month that was. */
function isFirstOfCompany(db: Db, { companyId, startDate }: FiscalPeriodRow): boolean {
  const { beganOn } = companyYears(db, companyId);
  return beganOn !== null && monthOf(beganOn) === monthOf(startDate);
}

const isCumulative = (db: Db, period: FiscalPeriodRow) =>
  companyYears(db, period.companyId).fiscalYearOf(period).startDate === period.startDate ||
  isFirstOfCompany(db, period);

/** The company was gone on the day. Without a known last day, its books tell it. */
function isOver(db: Db, companyId: string, period: Known, day: string): boolean {
  const { endedOn } = companyYears(db, companyId);
  if (endedOn === null || endedOn >= day) return false;
  return endedOn !== UNKNOWN_END || !period || period.endDate < day;
}

/**
 * Its balance sheet is that of its parent's last day, else that of most companies; its income that of the longest books
 * until then.
 */
function groupDays(
  db: Db,
  companies: readonly CompanyRow[],
  periods: readonly Known[],
  months: number,
): Days | null {
  const known = companies.flatMap(({ groupRole }, index) => {
    const period = periods[index];
    return period ? [{ groupRole, period }] : [];
  });
  // The last books of a company that has ended don't set the day of the others.
  const going = known.filter(({ period }) => {
    const { endedOn } = companyYears(db, period.companyId);
    return endedOn === null || endedOn > period.endDate;
  });
  const setting = going.length ? going : known;
  const byDay = Map.groupBy(setting, ({ period }) => period.endDate);
  // Neither does a first year that is shorter than the months that were asked for.
  const ofLength = setting.filter(({ period }) => period.interimMonths === months);
  const usual = Map.groupBy(ofLength.length ? ofLength : setting, ({ period }) => period.endDate);
  const [most] = [...usual].sort(
    ([day, own], [other, its]) => its.length - own.length || (day < other ? -1 : 1),
  );
  const endDate = setting.find(({ groupRole }) => groupRole === 'ana')?.period.endDate ?? most?.[0];
  const [startDate] = (byDay.get(endDate ?? '') ?? []).map(({ period }) => period.startDate).sort();
  return startDate && endDate ? { startDate, endDate } : null;
}

/**
 * Of a company with another fiscal year, or founded within the group's months, its months until the group's day; of one
 * that ended before that, its last ones.
 */
function* memberPeriod(
  db: Db,
  { id }: CompanyRow,
  sameName: Known,
  months: number,
  days: Days,
): Steps<Known> {
  if (sameName?.endDate === days.endDate) return sameName;
  // The first quarter of a company that began in October bears the name of its group's first quarter.
  const named = sameName && sameName.startDate <= days.endDate ? sameName : undefined;
  const periods = listFiscalPeriods(db, id);
  const excess = ({ interimMonths }: FiscalPeriodRow) => Math.abs(interimMonths - months);
  const onDay: FiscalPeriodRow[] = [];
  for (const period of periods) {
    const until = isCumulative(db, period) && (yield* periodUntil(db, period, days.endDate));
    if (until) onDay.push(until);
  }
  const [nearest] = onDay.sort((one, other) => excess(one) - excess(other));
  if (nearest || !isOver(db, id, named, days.endDate)) return nearest ?? named;
  return periods
    .map((period) => heldBy(db, period))
    .filter(({ startDate, endDate }) => endDate >= days.startDate && startDate <= days.endDate)
    .sort((one, other) => one.endDate.localeCompare(other.endDate) || excess(other) - excess(one))
    .at(-1);
}

/** What a company earned in the group's months: the fiscal year before is added, and earlier months are taken off. */
function* incomeOfDays(
  db: Db,
  last: FiscalPeriodRow,
  lines: readonly ParsedMizanLine[],
  startDate: string,
): Steps<{ lines: ParsedMizanLine[]; hasNewerBooks: boolean } | null> {
  if (!isCumulative(db, last)) return null;
  let hasNewerBooks = false;
  const periods = listFiscalPeriods(db, last.companyId);
  const books = function* (period: Known): Steps<readonly ParsedMizanLine[] | null> {
    const run = period && isCumulative(db, period) && latestRunForPeriod(db, last.companyId, period.id);
    const own = run ? yield* linesOfRun(db, period, run) : null;
    if (run) hasNewerBooks ||= isOutdated(db, run);
    return own && incomeIsClosed(own) ? null : own;
  };
  if (incomeIsClosed(lines)) return null;
  const added = [lines];
  let first = last;
  while (first.startDate > startDate && !isFirstOfCompany(db, first)) {
    const before = companyYears(db, last.companyId).openingOf(first);
    const own = yield* books(before ?? undefined);
    if (!before || !own || heldBy(db, before).endDate !== before.endDate) return null;
    added.push(own);
    first = before;
  }
  const income = (of: readonly ParsedMizanLine[]) => linesUnder(of, INCOME_ACCOUNTS);
  const whole = added.flatMap(income);
  if (first.startDate >= startDate) return { lines: whole, hasNewerBooks };
  const lastDay = addDays(startDate, -1);
  const earlier = yield* books(
    periods.find((period) => period.startDate === first.startDate && period.endDate === lastDay) ??
      (yield* periodUntil(db, first, lastDay)),
  );
  // Costs that one of them has carried over to its income accounts can't be taken off by account.
  const carriesOver = (of: readonly ParsedMizanLine[]) => sumOf(linesUnder(of, ['7']), debitNetOf).isZero();
  if (!earlier || carriesOver(earlier) !== carriesOver(added.at(-1) ?? [])) return null;
  const takenOff = income(earlier).map(({ debitBalance, creditBalance, ...line }) => ({
    ...line,
    debitBalance: creditBalance,
    creditBalance: debitBalance,
  }));
  return { lines: [...whole, ...takenOff], hasNewerBooks };
}

/** One line for each account, with its balance on one side. */
function netLines(lines: readonly ParsedMizanLine[]): ParsedMizanLine[] {
  const byCode = Map.groupBy(lines, ({ accountCode }) => accountCode);
  return [...byCode].flatMap(([accountCode, own], index) => {
    const net = sumOf(own, debitNetOf);
    const [debitBalance, creditBalance] = net.isNegative() ? [ZERO, net.negated()] : [net, ZERO];
    return {
      rowNo: index + 1,
      accountCode,
      accountName: own[0]?.accountName ?? '',
      debitBalance,
      creditBalance,
    };
  });
}

/** The result of other months is one of earlier years, as far as the company still has it. */
function joined(
  books: readonly ParsedMizanLine[],
  balances: readonly ParsedMizanLine[],
  income: readonly ParsedMizanLine[],
): ParsedMizanLine[] {
  const own = netLines([...balances, ...income]);
  const gap = sumOf(books, debitNetOf).minus(sumOf(own, debitNetOf));
  const holder = own.find((line) => /^5[79]0/.test(line.accountCode) && line.creditBalance.gte(gap));
  const loss = { accountCode: '580', accountName: 'Geçmiş Yıllar Zararları (-)' };
  const profit = { accountCode: '570', accountName: 'Geçmiş Yıllar Kârları' };
  const { accountCode, accountName } = gap.isNegative() ? profit : (holder ?? loss);
  const other = { rowNo: 0, accountCode, accountName, debitBalance: gap, creditBalance: ZERO };
  return gap.isZero() ? own : netLines([...own, other]);
}

const CLOSE_AGAIN =
  'Şirket o gün sona erdiyse onu yeniden etkinleştirin ve son günü olarak o günü yazıp kapatın.';

/** What only the user knows of a company whose books don't reach over the group's months. */
function askedOf(db: Db, { id, status }: CompanyRow, period: Known, days: Days): string | null {
  const periods = listFiscalPeriods(db, id);
  const [first] = periods.map(({ startDate }) => startDate).sort();
  const last = periods
    .map(({ endDate }) => endDate)
    .sort()
    .at(-1);
  if (!first || !last) return null;
  if (status === 'kapali' && !period && last < days.endDate)
    return `Defterleri ${formatDateTR(last)} gününde bitiyor. ${CLOSE_AGAIN}`;
  return first > days.startDate && companyYears(db, id).beganOn === null
    ? `Defterleri ${formatDateTR(first)} gününde başlıyor. Şirket o gün kurulduysa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.`
    : null;
}

/** The books that would part the group's months from the company's own fiscal years. */
function* lackingBooks(db: Db, { companyId, startDate }: FiscalPeriodRow, from: string): Steps<string> {
  const periods = listFiscalPeriods(db, companyId).filter(({ id }) => latestRunForPeriod(db, companyId, id));
  const lacking: string[] = [];
  for (const begins of startDate > from ? [from, startDate] : [from]) {
    const day = addDays(begins, -1);
    let isTold = false;
    for (const period of periods) isTold ||= (yield* periodUntil(db, period, day)) !== undefined;
    if (!isTold) lacking.push(formatDateTR(day));
  }
  return lacking.join(' ve ');
}

/** A program's books of a whole year tell its first months only once they are analysed. */
const awaitsAnalysis = (db: Db, companyId: string, { endDate }: Days): boolean =>
  listFiscalPeriods(db, companyId).some(
    (period) =>
      contains(period, { startDate: endDate, endDate }) && !latestRunForPeriod(db, companyId, period.id),
  );

function* slotOf(db: Db, company: CompanyRow, period: Known, days: Days | null) {
  const run = period && latestRunForPeriod(db, company.id, period.id);
  const isDefined = period || (days && awaitsAnalysis(db, company.id, days));
  const status = run ? 'hazir' : isDefined ? 'calistirma_yok' : 'donem_yok';
  const lines = run ? yield* linesOfRun(db, period, run) : [];
  const goesOn = run !== undefined && period !== undefined && heldBy(db, period).endDate > period.endDate;
  const { beganOn, endedOn } = companyYears(db, company.id);
  const isEnded = days !== null && isOver(db, company.id, period, days.endDate);
  const endedBefore =
    days !== null && endedOn !== null && endedOn !== UNKNOWN_END && endedOn < days.startDate;
  const isAbsent = !period && (endedBefore || (days !== null && beganOn !== null && beganOn > days.endDate));
  const isOfDays =
    days !== null &&
    period !== undefined &&
    (period.startDate === days.startDate ||
      (period.startDate > days.startDate && isFirstOfCompany(db, period)));
  const endsWithGroup = isEnded || period?.endDate === days?.endDate;
  const income =
    run && period && days && endsWithGroup && !isOfDays
      ? yield* incomeOfDays(db, period, lines, days.startDate)
      : null;
  const hasOtherYear = run && period && days && !isEnded && endsWithGroup && !isOfDays && !income;
  const lacking =
    hasOtherYear && isCumulative(db, period) ? yield* lackingBooks(db, period, days.startDate) : null;
  const asked = days && !isAbsent && !isEnded ? askedOf(db, company, period, days) : null;
  const balances = isEnded ? [] : lines.filter(({ accountCode }) => !/^[67]/.test(accountCode));
  const ownLines =
    run && (income || isEnded)
      ? joined(lines, balances, income?.lines ?? linesUnder(lines, INCOME_ACCOUNTS))
      : goesOn
        ? lines
        : null;
  const absence = endedBefore ? 'Bu dönemden önce kapandı.' : 'Bu dönemden sonra kuruldu.';
  const lastDay = endedOn === UNKNOWN_END ? null : endedOn;
  const booksEnd = period?.endDate ?? '';
  /** What it earned in its last months isn't known. */
  const lacksLastMonths = isEnded && lastDay !== null && booksEnd < lastDay;
  const [ended, booked] = [lastDay ?? booksEnd, booksEnd].map((day) => formatDateTR(day));
  const ending = lacksLastMonths
    ? `Şirketin son günü ${ended}, defterleri ise ${booked} gününde bitiyor: geliri yalnız o güne kadar gruba katıldı, son bakiyeleri katılmadı. Son günlerinin mizanını yükleyin. ${CLOSE_AGAIN}`
    : `Şirket ${ended} gününde sona erdi: geliri gruba katıldı, son bakiyeleri katılmadı. Kalan varlığı, onu devralan şirketin defterlerinde olmalıdır.`;
  return {
    companyId: company.id,
    name: companyLabel(company),
    runId: run?.id ?? null,
    runLabel: run ? `${run.periodLabel} · sürüm ${run.runNo}` : null,
    status,
    note: isAbsent
      ? absence
      : run && isEnded
        ? ending
        : income
          ? 'Geliri, grubun aylarına göre şirketin birden çok analizinden hesaplandı.'
          : goesOn
            ? `Son çalıştırmanın ${booked} gününe kadarki fişleri kullanıldı.`
            : SLOT_NOTES[status],
    period: period ?? null,
    hasNewerBooks: run !== undefined && (isOutdated(db, run) || income?.hasNewerBooks === true),
    isInLira:
      run !== undefined && (company.defaultCurrency === 'TRY' || isSaidInLira(db, run.trialBalanceId)),
    /** Why its balances aren't what it had and owed. */
    withoutBalances:
      run === undefined || isEnded
        ? null
        : namedBooksLackOpening(db, run)
          ? NO_OPENING
          : lacksBalanceSheet(lines)
            ? NO_BALANCE_SHEET
            : null,
    lines,
    /** Where the group takes other lines than those of the run. */
    ownLines,
    isEnded,
    asked: lacking
      ? `${asked ? `${asked} Daha önce kurulduysa` : 'Grubun aylarındaki gelirinin tamamı için'} ${lacking} gününde biten mizanını da yükleyip analiz edin.`
      : asked,
    /** Nothing is awaited of it. */
    isAbsent,
    endsWithGroup,
    hasGroupMonths: endsWithGroup && !lacksLastMonths && (isOfDays || income !== null),
  } as const;
}

type SlotOfBooks = ReturnType<typeof slotOf> extends Generator<unknown, infer Result> ? Result : never;
/** With the day on which the company's own period of the group's name ends. */
export type Slot = SlotOfBooks & { ownDay: string | null };

/**
 * Companies that ended and weren't chosen, though the share in them left a chosen one's books: what it got for them counts
 * their earlier profit once more.
 */
export function endedBeside(
  db: Db,
  others: readonly CompanyRow[],
  slots: readonly Slot[],
  { endDate }: Days,
): string[] {
  const shares = slots.flatMap(({ lines }) => linesUnder(lines, SHARES));
  const gone = shares.filter((line) => line.creditTotal?.gt(0) && debitNetOf(line).isZero());
  const names = new Set(gone.map(({ accountName }) => partyKey(accountName)));
  return others.flatMap((company) => {
    const { endedOn } = companyYears(db, company.id);
    return names.has(partyKey(company.name)) && endedOn && endedOn !== UNKNOWN_END && endedOn <= endDate
      ? `${companyLabel(company)}: Şirket ${formatDateTR(endedOn)} gününde sona erdi, ama seçilmedi. Ondan kâr yazıldıysa, gruba daha önce katılmış kârı yeniden sayılıyor; düşmek için onu da seçin.`
      : [];
  });
}

export function* groupMembers(db: Db, companies: readonly CompanyRow[], year: number, months: number) {
  const named: Known[] = [];
  for (const { id } of companies) named.push(yield* namedBooks(db, id, year, months));
  const days = groupDays(db, companies, named, months);
  const slots: Slot[] = [];
  for (const [index, company] of companies.entries()) {
    const period = days ? yield* memberPeriod(db, company, named[index], months, days) : named[index];
    const ownDay = named[index]?.endDate ?? null;
    slots.push({ ...(yield* slotOf(db, company, period, days)), ownDay });
    if (slots.length % COMPANIES_AT_ONCE === 0) yield;
  }
  return { slots, days };
}

/** Why the sums don't show the same months; none when they do. A company's year of founding begins with it. */
export function differentMonths(slots: readonly Slot[]): { text: string; isSameDay: boolean } | null {
  if (slots.every(({ hasGroupMonths }) => hasGroupMonths)) return null;
  const isSameDay = slots.every(({ endsWithGroup }) => endsWithGroup);
  const days = slots.flatMap(({ name, period }) =>
    period ? `${name}: ${formatDateTR(period.startDate)}–${formatDateTR(period.endDate)}` : [],
  );
  const sums = isSameDay ? 'Gelir tablosu' : 'Toplamlar';
  return {
    text: `${sums} aynı ayları göstermez; şirketlerin dönemleri farklı (${days.join(', ')}).`,
    isSameDay,
  };
}
