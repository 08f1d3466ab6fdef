/*
 * Joins the latest analysis runs of a group's companies into one trial balance, takes off the
 * eliminations and analyses the result like that of a single company. The companies' slots, the
 * combined lines and the eliminations are gathered first, by combinedBooks; the same is tried for
 * the year before, to compare with. The analysed statements are then set beside each company's
 * own, and figures resting on incomplete or doubtful books are marked. Several arrays run parallel
 * to the slots by index, so their order must not change on the way. Long work is written as
 * generators that withPauses drives with setImmediate.
 */
import { setImmediate } from 'node:timers/promises';
import type { StatementType } from '#engine/analiz/records/statements.ts';
import { BAND_CODE_LABELS } from '#shared/analiz/bands.ts';
import { mergeOrder } from '#shared/analiz/tablolar/horizontal-vertical.ts';
import { NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { type PackedLines, packedText } from '#shared/analiz/tablolar/lines/packed-lines.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { ConsolidationView, konsolidasyonOnizleme } from '#shared/contracts/kapanis/konsolidasyon.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { closedAmongOpen, combineLines } from '#shared/kapanis/grup/combine-lines.ts';
import { leftBetween } from '#shared/kapanis/grup/left-between.ts';
import { periodKeyLabel, periodKeyOf } from '#shared/kapanis/grup/names.ts';
import { figure as figureOf, missing, STATUS_RANK } from '#shared/money/figure.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { formatTRY } from '#shared/text/display.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { AnalyzeAnswer } from '#workers/parse/analyze.ts';
import { type StoredLine, storedLines } from '../../analiz/views/stored-lines.ts';
import type { AnalysisTask } from '../../calistirma/runs/prepare.ts';
import type { Db } from '../../db/connection.ts';
import { groupEliminations } from '../../db/schema/index.ts';
import {
  type GroupEliminationRow,
  listGroupEliminations,
} from '../../db/stores/kapanis/group-eliminations.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { companyIdsEvenArchived } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { differentMonths, endedBeside, groupMembers, type Slot } from './members.ts';
import { type GroupRecord, type Reader, requireCompanies, seesAll } from './records.ts';

/**
 * Stands in the disclaimer of every view, also of one that has no result.
 */
const WHOLE_COMPANIES =
  'Azınlık payları ayrılmaz: grubun özkaynağı ve kârı, ortaklıkların grup dışındaki ortaklarına düşen payı da içerir. Yıl içinde alınan ortaklığın geliri, alınmadan önceki aylarıyla katılır; yıl içinde satılan seçilmezse satılmadan önceki geliri katılmaz, seçilirse bütün yılı ve bakiyeleri katılır. Satılan ya da tasfiye edilen ortaklıktan yazılan kâr, gruba daha önce katılmış kârını yeniden içerir; düşmek için ortaklığı son günüyle kapatıp seçin.';

/**
 * Used twice: as a warning under the company's name, and as the note on the figures it makes
 * unsure.
 */
const NEWER_BOOKS =
  'Son analizden sonra daha yeni bir mizan geldi; birleşik tablolar onu içermez. Önce şirketin analizini yenileyin.';

/** Where nobody said that a trial balance is in lira, its amounts are added as they stand, which is no sure sum. */
function currencyDoubt(company: CompanyRow, { runId, isInLira }: Slot): string | null {
  const { defaultCurrency } = company;
  // A company without a run adds no amounts, so there is nothing to doubt about its currency.
  return runId && !isInLira
    ? `${companyLabel(company)}: Şirket kartındaki para birimi ${defaultCurrency}. Tutarları TL sayılarak toplandı; mizanı bu para birimindeyse TL’ye çevirip yeniden yükleyin.`
    : null;
}

/**
 * Added to the warning on a company that has ended, unless combineLines already reports it in
 * sharedOut.
 */
const SHARE_OF_ENDED =
  'Onun tasfiye payını gelir yazan şirket varsa aynı kâr iki kez sayılır: o gelir hesabını (640, 641, 645, 649 ya da 679) yazılan gelirin tamamı kadar eliminasyonla azaltın. Şirket satıldıysa satış kârını yalnız satış günündeki özkaynağından gruba düşen payın maliyetini aşan kısmı kadar azaltın: o kâr gruba zaten katılmıştır.';

export const ELIMINATION: GroupRecord<typeof groupEliminations> = {
  table: groupEliminations,
  noun: 'Eliminasyon kaydı',
  ofClosedToo: true,
  // Both parties count: eliminationList leaves out a record as soon as one of them is outside what
  // the user sees.
  parties: ({ fromCompanyId, toCompanyId }) => [fromCompanyId, toCompanyId],
};

/** Eliminations belong to a period's name, under which companies with other fiscal years have another day. */
const eliminatedOnOtherDay = ({ days, ready, combined }: Books): string[] => {
  // Companies whose own books end on another day than the group's. With a group day of 2025-12-31,
  // one whose ownDay is 2025-06-30 is among them; one with a null ownDay is not.
  const others = ready.filter(({ ownDay }) => ownDay !== null && ownDay !== days?.endDate);
  // Accounts that begin with 6 or 7 are passed over: they hold amounts of a period, not balances
  // of a day. A record that names its own balanceDay has settled the question and is passed over
  // too.
  const isOfOther = ({ applied, accountCode, fromCompanyId, toCompanyId, balanceDay }: Eliminated) =>
    applied &&
    balanceDay === null &&
    !/^[67]/.test(accountCode) &&
    others.some(({ companyId }) => [fromCompanyId, toCompanyId].includes(companyId));
  // One warning is enough however many records are concerned, since it names the group's day and
  // no single record.
  return days && combined.eliminations.some(isOfOther)
    ? [
        `Grubun bilanço günü ${formatDateTR(days.endDate)}; eliminasyon tutarları da o günün bakiyeleri olmalıdır.`,
      ]
    : [];
};

/**
 * The four lists steer how a ratio is marked further down. A code that is in neither of the first
 * two isn't shown for a group at all.
 */
const BALANCE_RATIOS = ['CARI_ORAN', 'ASIT_TEST', 'BORC_AKTIF', 'BORC_OZKAYNAK'];
const INCOME_RATIOS = ['BRUT_MARJ', 'NET_MARJ', 'ROA', 'ROE', 'FAIZ_KARSILAMA'];
const CONSOLIDATION_RATIOS = [...BALANCE_RATIOS, ...INCOME_RATIOS];
/**
 * Income ratios that need nothing from the balance sheet, so a company without balances doesn't
 * make them partial. ROA and ROE are left out because they divide by assets and equity.
 */
const RATIOS_WITHOUT_BALANCES = ['BRUT_MARJ', 'NET_MARJ', 'FAIZ_KARSILAMA'];

/**
 * A group has no sector, no previous run and no opening run of its own, so its analysis is given
 * none.
 */
const NO_CONTEXT: AnalysisTask['context'] = {
  sectorRatios: [],
  naceCode: null,
  sectorSet: null,
  previousRunId: null,
  previousLabel: null,
  comparativePeriodId: null,
  openingRunId: null,
  openingPeriodId: null,
  parameterSource: 'varsayilan',
  parameterCount: 0,
  parameterUnverified: 0,
};

/** Only those of which the user sees both parties. */
export const eliminationList = (ctx: Reader, periodLabel: string, includeArchived = false) =>
  listGroupEliminations(ctx.db, {
    periodLabel,
    statuses: includeArchived ? ['aktif', 'arsiv'] : ['aktif'],
  }).filter((record) => seesAll(ctx, ELIMINATION.parties(record)));

/** What two people enter would be taken off twice. */
export function refuseTwinElimination(
  ctx: Reader,
  {
    id,
    periodLabel,
    ...entry
  }: Pick<
    GroupEliminationRow,
    'periodLabel' | 'fromCompanyId' | 'toCompanyId' | 'accountCode' | 'amountMinor' | 'balanceDay'
  > & { id: string | null },
): void {
  // Direction matters: a record from A to B is no twin of one from B to A. A missing balance day
  // matches any day, as the two sides then fall back on the same value; 2025-06-30 and 2025-12-31
  // don't match. A record being edited is kept from matching itself by its id, and a new one has
  // null there.
  const isTwin = (other: GroupEliminationRow) =>
    other.id !== id &&
    other.fromCompanyId === entry.fromCompanyId &&
    other.toCompanyId === entry.toCompanyId &&
    other.accountCode === entry.accountCode &&
    other.amountMinor === entry.amountMinor &&
    (other.balanceDay ?? entry.balanceDay) === (entry.balanceDay ?? other.balanceDay);
  // Comes before the search, because the list below isn't narrowed to the companies that the user
  // sees, as eliminationList is.
  requireCompanies(ctx, [entry.fromCompanyId, entry.toCompanyId]);
  // Archived records aren't searched, so an elimination that was archived can be entered again.
  if (listGroupEliminations(ctx.db, { periodLabel, statuses: ['aktif'] }).some(isTwin))
    throw fieldError(
      'amountMinor',
      'Bu hesapta aynı iki şirket için aynı tutarda eliminasyon zaten var. Ayrı bir işlemse iki tutarı tek kayıtta toplayın.',
    );
}

const COMPANIES_AT_ONCE = 10;
const LINES_AT_ONCE = 2000;
/** Each has an amount for every company. */
const STATEMENT_LINES_AT_ONCE = 10;

type Records = Extract<AnalyzeAnswer, { blocked: false }>['records'];
const absent = (note: string) => toFigureDto(missing(note, [], [], 'para'));
/**
 * Differs from NOT_ANALYSED: here the company has a run, but the run holds no lines for this
 * statement.
 */
const NO_STATEMENT = absent('Şirketin bu dönem için tablosu yok.');
const ZERO_FIGURE = toFigureDto(figureOf(0, [], { unit: 'para' }));
const NOT_ANALYSED = absent('Şirketin bu dönem için analizi yok.');

/** A sum is as sure as its least sure part. */
function markedBy(figure: FigureDto, parts: readonly FigureDto[], partialNote?: string): FigureDto {
  // A figure without a value already has its reason in its note, which a partial note must not
  // replace.
  if (figure.value === null) return figure;
  // Missing parts outweigh unsure ones: the partial note is set without looking at the companies'
  // figures.
  if (partialNote) return { ...figure, status: 'kismi', note: partialNote };
  // Parts without a value have no say, or a company lacking this statement would weaken every sum.
  const known = parts.filter(({ value }) => value !== null);
  // A higher rank is a less sure status. The sort is stable, so of two equally weak companies the
  // first one's note is shown.
  const [weakest] = known.toSorted((a, b) => STATUS_RANK[b.status] - STATUS_RANK[a.status]);
  return weakest && STATUS_RANK[weakest.status] > STATUS_RANK[figure.status]
    ? { ...figure, status: weakest.status, note: weakest.note ?? figure.note }
    : figure;
}

const linesOf = ({ statements }: Records, type: StatementType): StoredLine[] =>
  statements.find((statement) => statement.type === type)?.lines ?? [];

interface Member {
  runId: string | null;
  /** Where the group takes other lines than those of the company's run. */
  records: Records | null;
  /** Why its amounts may be others. */
  doubt: string | null;
}

/**
 * Makes a figure less sure, never surer: one that is already an estimate or weaker keeps its own
 * status and note.
 */
const doubted = (figure: FigureDto, doubt: string | null | undefined): FigureDto =>
  doubt && figure.value !== null && STATUS_RANK[figure.status] < STATUS_RANK.tahmini
    ? { ...figure, status: 'tahmini', note: doubt }
    : figure;

function* consolidatedLines(
  db: Db,
  records: Records,
  type: StatementType,
  members: readonly Member[],
  partialNote?: string,
): Steps<ConsolidationView['balanceSheet']> {
  // Null stands for a company without a run, an empty list for one whose run lacks this statement.
  // The two get different notes below, so they must not be merged.
  const own: (StoredLine[] | null)[] = [];
  for (const { runId, records: ofMember } of members) {
    // Records made for this view go before the stored lines, so that the column shows the same
    // books as were added to the group.
    own.push(ofMember ? linesOf(ofMember, type) : runId ? (storedLines(db, runId, type) ?? []) : null);
    if (own.length % COMPANIES_AT_ONCE === 0) yield;
  }
  const group = linesOf(records, type);
  // A booked and a derived result share their item code.
  const keyOf = ({ itemCode, isSynthetic }: Pick<StoredLine, 'itemCode' | 'isSynthetic'>) =>
    `${itemCode}${isSynthetic ? ' türetilen' : ''}`;
  // Tells the group's own items from those that came in through a company's column.
  const inGroup = new Set(group.map(keyOf));
  // What was eliminated to nothing still stands in the companies' columns.
  const lines = group.length
    ? own.reduce<StoredLine[]>((merged, company) => mergeOrder(merged, company ?? [], keyOf), [...group])
    : [];
  yield;
  // A Map keeps the last of two equal keys; reversing the lines first makes the earlier line win.
  const figures = own.map(
    (company) => company && new Map(company.toReversed().map((line) => [keyOf(line), line.figure])),
  );
  yield;
  const combined: ConsolidationView['balanceSheet'] = [];
  for (const line of lines) {
    const { itemCode, label, level, isTotal } = line;
    const key = keyOf(line);
    // Three cases lead to a figure that isn't the company's own: a statement without this item
    // gives zero, an empty statement and a missing analysis each give a note without a value.
    const perCompany = figures.map((company, index) => {
      const own = company?.get(key);
      if (own) return doubted(own, members[index]?.doubt);
      // An item that a company's own statement doesn't have is zero there: nothing is awaited.
      return company ? (company.size ? ZERO_FIGURE : NO_STATEMENT) : NOT_ANALYSED;
    });
    // An item that a company has and the group doesn't was eliminated in full. A receivable of 100
    // from a sister company still shows 100 in its column, and 0 in the consolidated one.
    const figure = inGroup.has(key) ? line.figure : ZERO_FIGURE;
    combined.push({
      key,
      itemCode,
      label,
      level,
      isTotal,
      consolidated: markedBy(figure, perCompany, partialNote),
      perCompany,
    });
    if (combined.length % STATEMENT_LINES_AT_ONCE === 0) yield;
  }
  return combined;
}

/** What the group awaits of a company. */
const isLacking = ({ runId, isAbsent }: Slot) => !runId && !isAbsent;

/**
 * Debits less credits, which is zero for a trial balance that balances.
 */
const netOf = (lines: readonly ParsedMizanLine[]) => sumOf(lines, debitNetOf);

function* combinedBooks(ctx: Reader, companies: readonly CompanyRow[], year: number, months: number) {
  const { slots, days } = yield* groupMembers(ctx.db, companies, year, months);
  // Having a run is what makes a company ready; the others stay in slots, so that the view can
  // still name them.
  const ready = slots.filter(({ runId }) => runId);
  // What was left of a company that ended in an earlier period is often shared out only now.
  const gone = slots.filter(({ isAbsent, isEnded }) => isAbsent && isEnded);
  // Where a slot has ownLines, they replace the lines of its run. The eliminations are looked up
  // under the length that was asked for, not under the months that the books turn out to cover.
  const combined = yield* combineLines(
    [...ready, ...gone].map((slot) => ({ ...slot, lines: slot.ownLines ?? slot.lines })),
    eliminationList(ctx, periodKeyOf(year, months)),
    days?.endDate ?? null,
  );
  return { slots, days, ready, combined, packed: yield* packedInSteps(combined.lines) };
}

function* packedInSteps(lines: readonly ParsedMizanLine[]): Steps<PackedLines> {
  const packed: PackedLines = [];
  const encoder = new TextEncoder();
  // 4,500 lines make three packs of 2,000, 2,000 and 500, with a pause after each. No lines give
  // an empty list.
  for (let from = 0; from < lines.length; from += LINES_AT_ONCE) {
    packed.push(encoder.encode(packedText(lines.slice(from, from + LINES_AT_ONCE))));
    yield;
  }
  return packed;
}

/**
 * Takes the type from what the generator returns, so a field added to combinedBooks is known here
 * without a second declaration.
 */
type Books = ReturnType<typeof combinedBooks> extends Generator<unknown, infer Result> ? Result : never;
type Eliminated = Books['combined']['eliminations'][number];

/** The same companies a year earlier, whole and joined in the same way; else a change would be that of the group itself. */
function* booksBefore(
  ctx: Reader,
  { ready, combined }: Books,
  companies: readonly CompanyRow[],
  year: number,
  months: number,
): Steps<Books | null> {
  if (!ready.length) return null;
  const before = yield* combinedBooks(ctx, companies, year - 1, months);
  // The ids are compared as one joined text, so a company that is ready in one of the two years
  // and not in the other is enough to drop the comparison.
  const isSame =
    before.ready.map(({ companyId }) => companyId).join() === ready.map(({ companyId }) => companyId).join();
  const isEliminated = ({ eliminations }: Books['combined']) => eliminations.some(({ applied }) => applied);
  // Closed income accounts, a company without balances, a sum that doesn't balance or unequal
  // months would each show up as a change that no company had.
  const isWhole =
    !closedAmongOpen(before.ready).length &&
    !before.ready.some(({ withoutBalances }) => withoutBalances) &&
    netOf(before.combined.lines).isZero() &&
    differentMonths(before.ready) === null;
  // Eliminations must be applied in both years or in neither. If sales within the group of 100
  // were taken off this year alone, revenue would seem to have fallen by 100.
  return isSame && isWhole && isEliminated(before.combined) === isEliminated(combined) ? before : null;
}

/** The companies' latest runs as one trial balance, analysed like any other. Nothing of it is stored. */
export async function consolidationView(
  ctx: Reader,
  {
    year,
    interimMonths,
    companyIds,
  }: Omit<InputOf<typeof konsolidasyonOnizleme>, 'jobId' | 'interimMonths'> & { interimMonths: number },
  analyze: (task: AnalysisTask) => Promise<AnalyzeAnswer>,
): Promise<ConsolidationView> {
  const { db } = ctx;
  const periodKey = periodKeyOf(year, interimMonths);
  const companies = requireCompanies(ctx, companyIds);
  const books = await withPauses(combinedBooks(ctx, companies, year, interimMonths), setImmediate);
  const { slots, days, ready, combined, packed } = books;
  // Asked for 12 months while the books cover nine, the label names nine. Where they cover more
  // than was asked, the label stays at what was asked, but the analysis gets the months covered.
  const months = days ? monthsOfDays(days) : interimMonths;
  // The books of a year that isn't over hold its first months.
  const periodLabel = periodKeyLabel(periodKeyOf(year, Math.min(months, interimMonths)));
  // The texts serve twice: all of them as warnings, the first as the note on the income statement
  // and the reason why income ratios have no value.
  const closed = closedAmongOpen(ready).map(
    ({ name }) =>
      `${name}: gelir hesapları kapatılmış; konsolide gelir tablosu bu şirketin sonucunu içermez ve kısmidir.`,
  );
  const withoutBalances = ready.flatMap((slot) =>
    slot.withoutBalances ? `${slot.name}: ${slot.withoutBalances}` : [],
  );
  // The analysis takes the period's result from the balance sheet, which lacks that of an income statement alone.
  const isAlone = (slot: Slot) => slot.withoutBalances === NO_BALANCE_SHEET;
  // True for a mixture alone. If one company of three has just an income statement, its result is
  // missing from the joined balance sheet; if all three do, there is no balance sheet to take the
  // result from.
  const lacksResult = ready.some(isAlone) && !ready.every(isAlone);
  const nameOf = (id: string) => companyLabel(requireCompany(db, id));
  const differing = differentMonths(ready);
  // Has one entry per slot, null where there is no doubt, so that it can be read by the slot's
  // index just below.
  const doubts = slots.map((slot) => currencyDoubt(requireCompany(db, slot.companyId), slot));
  /** Why a company's amounts may be others: the group's are no surer. */
  const unsure = slots.map(
    ({ hasNewerBooks }, index) => doubts[index] ?? (hasNewerBooks ? NEWER_BOOKS : null),
  );
  // Compares the lines as they were added, with ownLines before those of the run, so that it
  // judges the same books as the sum.
  const between = leftBetween(
    ready.map(({ companyId, name: label, lines, ownLines }) => ({
      companyId,
      label,
      name: requireCompany(db, companyId).name,
      lines: ownLines ?? lines,
    })),
    combined.eliminations,
  );
  // Closed companies that weren't chosen, archived ones included: endedBeside looks among them for
  // what belongs beside this group.
  const others = listCompanies(db, { companyIds: companyIdsEvenArchived(ctx) }).filter(
    ({ id, status }) => status === 'kapali' && !companyIds.includes(id),
  );
  const warnings = [
    ...(differing ? [differing.text] : []),
    ...slots
      .filter(isLacking)
      .map(({ name, note }) => `${name}: ${note} Birleşik tablolar bu şirket olmadan eksiktir.`),
    ...slots.flatMap(({ asked, name }) => (asked ? `${name}: ${asked}` : [])),
    ...ready.flatMap(({ hasNewerBooks, name }) => (hasNewerBooks ? `${name}: ${NEWER_BOOKS}` : [])),
    ...ready.flatMap(({ isEnded, companyId, name, note }) =>
      isEnded ? `${name}: ${note}${combined.sharedOut.has(companyId) ? '' : ` ${SHARE_OF_ENDED}`}` : [],
    ),
    ...(days ? endedBeside(db, others, ready, days) : []),
    ...doubts.flatMap((doubt) => doubt ?? []),
    ...eliminatedOnOtherDay(books),
    ...combined.warnings,
    ...(between ? [between] : []),
    ...closed,
    ...withoutBalances,
  ];
  // Common to both outcomes. The companies are listed in slot order, which is also the order of
  // the perCompany figures in each statement line.
  const head = {
    periodKey,
    periodLabel,
    balanceDay: days?.endDate ?? null,
    companies: slots.map(({ companyId, name, runId, runLabel, status, note }) => ({
      companyId,
      name,
      runId,
      runLabel,
      status,
      note,
    })),
    eliminations: combined.eliminations.map((record) => ({
      ...record,
      fromName: nameOf(record.fromCompanyId),
      toName: nameOf(record.toCompanyId),
    })),
    disclaimer: `${WHOLE_COMPANIES} ${RATING_DISCLAIMER}`,
  };
  // Keeps the scope, the eliminations and the warnings gathered so far, and puts the reasons for
  // the lack of a result last.
  const unavailable = (...reasons: string[]) => ({
    ...head,
    available: false,
    warnings: [...warnings, ...reasons],
    balanceSheet: [],
    incomeStatement: [],
    ratios: [],
  });
  // Returns before the first call of analyze, which needs the group's last day as its period end.
  if (!ready.length || !days) return unavailable('Birleştirilecek analiz çalıştırması yok.');

  const before = await withPauses(booksBefore(ctx, books, companies, year, months), setImmediate);
  // Serves the group and single companies alike, with the same days and parameters, so that their
  // columns can be compared. Warnings are accepted in advance, as nobody is there to confirm them.
  const analyzed = (companyName: string, lines: PackedLines, comparativeLines: PackedLines | null) =>
    analyze({
      input: {
        lines,
        openingLines: null,
        comparativeLines,
        comparativeMonths: months,
        periodLabel: `${periodLabel} · konsolide`,
        companyName,
        periodEnd: days.endDate,
        interimMonths: months,
        sourceType: 'ELLE',
        parameters: legalParameterSet(db).set,
        options: { acceptWarnings: true },
      },
      context: NO_CONTEXT,
    });
  const answer = await analyzed(`Konsolide (${ready.length} şirket)`, packed, before?.packed ?? null);
  // A blocked analysis is explained by the eliminations if they changed the balance. Taking 100
  // off the receivables and 80 off the payables moves the net by 20, and that gap is named; with
  // no gap the analysis gives its own reasons.
  if (answer.blocked) {
    const gap = netOf(combined.lines).minus(netOf(ready.flatMap(({ lines }) => lines)));
    return gap.isZero()
      ? unavailable('Birleşik mizan analiz edilemedi.', ...answer.reasons)
      : unavailable(
          `Eliminasyonların borç ve alacak tarafı ${formatTRY(gap.abs())} farklı; birleşik mizan bu yüzden denk değil. Alacağı ve borcu aynı tutarda azaltın.`,
        );
  }

  const { records } = answer;
  const members: Member[] = [];
  // Each slot gets a member, also one without a run, or the doubts and the columns would shift
  // against the companies.
  for (const [index, { runId, name, ownLines }] of slots.entries()) {
    const own =
      ownLines && (await analyzed(name, await withPauses(packedInSteps(ownLines), setImmediate), null));
    // If the analysis of a company's own lines is blocked, records stays null and its column falls
    // back on the stored run.
    members.push({
      runId,
      records: own && !own.blocked ? own.records : null,
      doubt: unsure[index] ?? null,
    });
  }
  const without = slots.filter(isLacking).map(({ name }) => name);
  // Companies that are absent for a reason aren't counted here; isLacking passes them over, and
  // the sum is whole without them.
  const incomplete = without.length ? `${without.join(', ')} olmadan hesaplandı.` : undefined;
  // For income figures. A missing company goes before differing months, as one note has to do for
  // both.
  const lacking = incomplete ?? differing?.text;
  /** On one day, the companies' balances add up whichever months came before. */
  const lackingBalances = incomplete ?? (differing?.isSameDay ? undefined : differing?.text);
  // Null is allowed as a key so that a ratio without a band can be looked up like the others; it
  // finds nothing and stays without a label.
  const bandLabels = new Map<string | null, string>(Object.entries(BAND_CODE_LABELS));
  return {
    ...head,
    available: true,
    warnings: [
      ...warnings,
      ...records.checks
        .filter(({ passed, severity }) => !passed && severity !== 'INFO')
        .map(({ message }) => message),
    ],
    balanceSheet: await withPauses(
      consolidatedLines(db, records, 'bilanco', members, lackingBalances ?? withoutBalances[0]),
      setImmediate,
    ),
    incomeStatement: await withPauses(
      consolidatedLines(db, records, 'gelir_tablosu', members, lacking ?? closed[0]),
      setImmediate,
    ),
    ratios: records.ratios
      .filter(({ code }) => CONSOLIDATION_RATIOS.includes(code))
      .map(({ code, name, unit, band, detail: { figure } }) => {
        // A quotient of a partial income says nothing.
        const partial =
          (INCOME_RATIOS.includes(code) && closed[0]) ||
          (code === 'NET_MARJ' && lacksResult && withoutBalances[0]);
        // Here the value is withdrawn, not marked: profit and revenue would come from different
        // sets of companies, and their quotient would belong to neither. The band goes with it.
        if (partial)
          return {
            code,
            name,
            unit,
            band: null,
            bandLabel: null,
            value: toFigureDto(missing(partial, [], [], figure.unit)),
          };
        // A ratio has no company figures to be weighed against, so the list of parts is empty. Its
        // status comes from the first doubt about any company, and is then overridden by a partial
        // note: that of the balances for balance ratios, that of the income for the rest.
        return {
          code,
          name,
          unit,
          value: markedBy(
            doubted(
              figure,
              unsure.find((doubt) => doubt),
            ),
            [],
            (BALANCE_RATIOS.includes(code) ? lackingBalances : lacking) ??
              (RATIOS_WITHOUT_BALANCES.includes(code) ? undefined : withoutBalances[0]),
          ),
          band: bandLabels.has(band) ? band : null,
          bandLabel: bandLabels.get(band) ?? null,
        };
      }),
  };
}
