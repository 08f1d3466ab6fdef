import { setImmediate } from 'node:timers/promises';
import { NO_OPENING } from '#engine/analiz/open-books.ts';
import type { StatementType } from '#engine/analiz/records/statements.ts';
import { BAND_CODE_LABELS } from '#shared/analiz/bands.ts';
import { mergeOrder } from '#shared/analiz/tablolar/horizontal-vertical.ts';
import { type PackedLines, packedText } from '#shared/analiz/tablolar/lines/packed-lines.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { ConsolidationView, konsolidasyonOnizleme } from '#shared/contracts/kapanis/konsolidasyon.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { monthOf } from '#shared/dates/months.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { closedAmongOpen, combineLines } from '#shared/kapanis/grup/combine-lines.ts';
import { periodKeyLabel, periodKeyOf } from '#shared/kapanis/grup/names.ts';
import { figure as figureOf, missing, STATUS_RANK } from '#shared/money/figure.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { monthsOfDays } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { formatTRY } from '#shared/text/display.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { AnalyzeAnswer } from '#workers/parse/analyze.ts';
import { runLinesInSteps } from '../../analiz/context/related-lines.ts';
import { type StoredLine, storedLines } from '../../analiz/views/stored-lines.ts';
import type { AnalysisTask } from '../../calistirma/runs/prepare.ts';
import type { Db } from '../../db/connection.ts';
import { groupEliminations } from '../../db/schema/index.ts';
import { latestRunForPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import { namedBooksLackOpening } from '../../db/stores/belge/journal-opening.ts';
import {
  type GroupEliminationRow,
  listGroupEliminations,
} from '../../db/stores/kapanis/group-eliminations.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { companyYears, findPeriodOfLength } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { type GroupRecord, type Reader, requireCompanies, seesAll } from './records.ts';

const MINORITY_SHARES =
  'Azınlık payları ayrılmaz: grubun özkaynağı ve kârı, ortaklıkların grup dışındaki ortaklarına düşen payı da içerir.';

export const ELIMINATION: GroupRecord<typeof groupEliminations> = {
  table: groupEliminations,
  noun: 'Eliminasyon kaydı',
  parties: ({ fromCompanyId, toCompanyId }) => [fromCompanyId, toCompanyId],
};

const BALANCE_RATIOS = ['CARI_ORAN', 'ASIT_TEST', 'BORC_AKTIF', 'BORC_OZKAYNAK'];
const INCOME_RATIOS = ['BRUT_MARJ', 'NET_MARJ', 'ROA', 'ROE', 'FAIZ_KARSILAMA'];
const CONSOLIDATION_RATIOS = [...BALANCE_RATIOS, ...INCOME_RATIOS];
const RATIOS_WITHOUT_BALANCES = ['BRUT_MARJ', 'NET_MARJ', 'FAIZ_KARSILAMA'];

const SLOT_NOTES = {
  hazir: 'Son çalıştırma kullanıldı.',
  donem_yok: 'Bu dönem tanımlı değil.',
  calistirma_yok: 'Bu dönem için analiz çalıştırması yok.',
} as const;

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
  { db }: Pick<Reader, 'db'>,
  {
    id,
    periodLabel,
    ...entry
  }: Pick<
    GroupEliminationRow,
    'periodLabel' | 'fromCompanyId' | 'toCompanyId' | 'accountCode' | 'amountMinor'
  > & { id: string | null },
): void {
  const isTwin = (other: GroupEliminationRow) =>
    other.id !== id &&
    other.fromCompanyId === entry.fromCompanyId &&
    other.toCompanyId === entry.toCompanyId &&
    other.accountCode === entry.accountCode &&
    other.amountMinor === entry.amountMinor;
  if (listGroupEliminations(db, { periodLabel, statuses: ['aktif'] }).some(isTwin))
    throw fieldError(
      'amountMinor',
      'Bu hesapta aynı iki şirket için aynı tutarda eliminasyon zaten var. Ayrı bir işlemse iki tutarı tek kayıtta toplayın.',
    );
}

/** It begins with its company, in whichever month that was. */
function isFirstOfCompany(db: Db, { companyId, startDate }: FiscalPeriodRow): boolean {
  const { beganOn } = companyYears(db, companyId);
  return beganOn !== null && monthOf(beganOn) === monthOf(startDate);
}

type Known = FiscalPeriodRow | undefined;

/** The day of the group's balance sheet: its parent's, else that of most companies. */
function groupDay(companies: readonly CompanyRow[], periods: readonly Known[]): string | undefined {
  const parent = periods.find((period, index) => period && companies[index]?.groupRole === 'ana');
  const byDay = Map.groupBy(
    periods.flatMap((period) => period?.endDate ?? []),
    (day) => day,
  );
  const [most] = [...byDay].sort(
    ([day, own], [other, its]) => its.length - own.length || (day < other ? -1 : 1),
  );
  return parent?.endDate ?? most?.[0];
}

/** Of a company with another fiscal year, or founded within the group's months, its months until the group's day. */
function memberPeriods(db: Db, companies: readonly CompanyRow[], year: number, months: number): Known[] {
  const named = companies.map(({ id }) => findPeriodOfLength(db, id, year, months));
  const day = groupDay(companies, named);
  const isCumulative = (period: FiscalPeriodRow) =>
    companyYears(db, period.companyId).fiscalYearOf(period).startDate === period.startDate ||
    isFirstOfCompany(db, period);
  const excess = ({ interimMonths }: FiscalPeriodRow) => Math.abs(interimMonths - months);
  return companies.map(({ id }, index) => {
    if (named[index]?.endDate === day) return named[index];
    const [nearest] = listFiscalPeriods(db, id)
      .filter((period) => period.endDate === day && isCumulative(period))
      .sort((one, other) => excess(one) - excess(other));
    return nearest ?? named[index];
  });
}

function* slotOf(db: Db, company: CompanyRow, period: FiscalPeriodRow | undefined) {
  const run = period && latestRunForPeriod(db, company.id, period.id);
  const status = run ? 'hazir' : period ? 'calistirma_yok' : 'donem_yok';
  return {
    companyId: company.id,
    name: companyLabel(company),
    runId: run?.id ?? null,
    runLabel: run ? `${run.periodLabel} · sürüm ${run.runNo}` : null,
    status,
    note: SLOT_NOTES[status],
    period: period ?? null,
    withoutOpening: run !== undefined && namedBooksLackOpening(db, run),
    lines: run ? yield* runLinesInSteps(db, run) : [],
  } as const;
}

type Slot = ReturnType<typeof slotOf> extends Generator<unknown, infer Result> ? Result : never;

/** Why the sums don't show the same months; none when they do. A company's year of founding begins with it. */
function differentMonths(db: Db, slots: readonly Slot[]): { text: string; isSameDay: boolean } | null {
  const periods = slots.flatMap(({ name, period }) => (period ? { name, period } : []));
  const [first] = periods.map(({ period }) => period.startDate).sort();
  const isSameDay = new Set(periods.map(({ period }) => period.endDate)).size <= 1;
  const same =
    isSameDay &&
    periods.every((member) => member.period.startDate === first || isFirstOfCompany(db, member.period));
  if (same) return null;
  const days = periods.map(
    ({ name, period }) => `${name}: ${formatDateTR(period.startDate)}–${formatDateTR(period.endDate)}`,
  );
  const sums = isSameDay ? 'Gelir tablosu' : 'Toplamlar';
  return {
    text: `${sums} aynı ayları göstermez; şirketlerin dönemleri farklı (${days.join(', ')}).`,
    isSameDay,
  };
}

const COMPANIES_AT_ONCE = 10;
const LINES_AT_ONCE = 2000;
/** Each has an amount for every company. */
const STATEMENT_LINES_AT_ONCE = 10;

type Records = Extract<AnalyzeAnswer, { blocked: false }>['records'];
const absent = (note: string) => toFigureDto(missing(note, [], [], 'para'));
const NO_STATEMENT = absent('Şirketin bu dönem için tablosu yok.');
const ZERO_FIGURE = toFigureDto(figureOf(0, [], { unit: 'para' }));
const NOT_ANALYSED = absent('Şirketin bu dönem için analizi yok.');

/** A sum is as sure as its least sure part. */
function markedBy(figure: FigureDto, parts: readonly FigureDto[], partialNote?: string): FigureDto {
  if (figure.value === null) return figure;
  if (partialNote) return { ...figure, status: 'kismi', note: partialNote };
  const known = parts.filter(({ value }) => value !== null);
  const [weakest] = known.toSorted((a, b) => STATUS_RANK[b.status] - STATUS_RANK[a.status]);
  return weakest && STATUS_RANK[weakest.status] > STATUS_RANK[figure.status]
    ? { ...figure, status: weakest.status, note: weakest.note ?? figure.note }
    : figure;
}

function* consolidatedLines(
  db: Db,
  records: Records,
  type: StatementType,
  runIds: readonly (string | null)[],
  partialNote?: string,
): Steps<ConsolidationView['balanceSheet']> {
  const own: (StoredLine[] | null)[] = [];
  for (const runId of runIds) {
    own.push(runId ? (storedLines(db, runId, type) ?? []) : null);
    if (own.length % COMPANIES_AT_ONCE === 0) yield;
  }
  const group = records.statements.find((statement) => statement.type === type)?.lines ?? [];
  // A booked and a derived result share their item code.
  const keyOf = ({ itemCode, isSynthetic }: Pick<StoredLine, 'itemCode' | 'isSynthetic'>) =>
    `${itemCode}${isSynthetic ? ' türetilen' : ''}`;
  const inGroup = new Set(group.map(keyOf));
  // What was eliminated to nothing still stands in the companies' columns.
  const lines = group.length
    ? own.reduce<StoredLine[]>((merged, company) => mergeOrder(merged, company ?? [], keyOf), [...group])
    : [];
  yield;
  const figures = own.map(
    (company) => company && new Map(company.toReversed().map((line) => [keyOf(line), line.figure])),
  );
  yield;
  const combined: ConsolidationView['balanceSheet'] = [];
  for (const line of lines) {
    const { itemCode, label, level, isTotal } = line;
    const key = keyOf(line);
    const perCompany = figures.map((company) =>
      // An item that a company's own statement doesn't have is zero there: nothing is awaited.
      company ? (company.get(key) ?? (company.size ? ZERO_FIGURE : NO_STATEMENT)) : NOT_ANALYSED,
    );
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

const netOf = (lines: readonly ParsedMizanLine[]) => sumOf(lines, debitNetOf);

function* combinedBooks(ctx: Reader, companies: readonly CompanyRow[], year: number, months: number) {
  const slots: Slot[] = [];
  const periods = memberPeriods(ctx.db, companies, year, months);
  for (const [index, company] of companies.entries()) {
    slots.push(yield* slotOf(ctx.db, company, periods[index]));
    if (slots.length % COMPANIES_AT_ONCE === 0) yield;
  }
  const ready = slots.filter(({ runId }) => runId);
  const combined = yield* combineLines(ready, eliminationList(ctx, periodKeyOf(year, months)));
  const packed: PackedLines = [];
  const encoder = new TextEncoder();
  for (let from = 0; from < combined.lines.length; from += LINES_AT_ONCE) {
    packed.push(encoder.encode(packedText(combined.lines.slice(from, from + LINES_AT_ONCE))));
    yield;
  }
  return { slots, ready, combined, packed };
}

type Books = ReturnType<typeof combinedBooks> extends Generator<unknown, infer Result> ? Result : never;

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
  const isSame =
    before.ready.map(({ companyId }) => companyId).join() === ready.map(({ companyId }) => companyId).join();
  const isEliminated = ({ eliminations }: Books['combined']) => eliminations.length > 0;
  const isWhole =
    !closedAmongOpen(before.ready).length &&
    !before.ready.some(({ withoutOpening }) => withoutOpening) &&
    netOf(before.combined.lines).isZero() &&
    differentMonths(ctx.db, before.ready) === null;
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
  const periodLabel = periodKeyLabel(periodKey);
  const companies = requireCompanies(ctx, companyIds);
  const books = await withPauses(combinedBooks(ctx, companies, year, interimMonths), setImmediate);
  const { slots, ready, combined, packed } = books;
  const closed = closedAmongOpen(ready).map(
    ({ name }) =>
      `${name}: gelir hesapları kapatılmış; konsolide gelir tablosu bu şirketin sonucunu içermez ve kısmidir.`,
  );
  const withoutOpening = ready.flatMap((slot) => (slot.withoutOpening ? `${slot.name}: ${NO_OPENING}` : []));
  const nameOf = (id: string) => companyLabel(requireCompany(db, id));
  const differing = differentMonths(db, ready);
  const periods = ready.flatMap(({ period }) => period ?? []);
  const warnings = [
    ...(differing ? [differing.text] : []),
    ...slots
      .filter(({ runId }) => !runId)
      .map(({ name, note }) => `${name}: ${note} Birleşik tablolar bu şirket olmadan eksiktir.`),
    ...combined.warnings,
    ...closed,
    ...withoutOpening,
  ];
  const head = {
    periodKey,
    periodLabel,
    companies: slots.map(({ lines: _lines, period: _period, withoutOpening: _opening, ...slot }) => slot),
    eliminations: combined.eliminations.map((record) => ({
      ...record,
      fromName: nameOf(record.fromCompanyId),
      toName: nameOf(record.toCompanyId),
    })),
    disclaimer: `${MINORITY_SHARES} ${RATING_DISCLAIMER}`,
  };
  const unavailable = (...reasons: string[]) => ({
    ...head,
    available: false,
    warnings: [...warnings, ...reasons],
    balanceSheet: [],
    incomeStatement: [],
    ratios: [],
  });
  if (!ready.length) return unavailable('Birleştirilecek analiz çalıştırması yok.');

  const before = await withPauses(booksBefore(ctx, books, companies, year, interimMonths), setImmediate);
  const months = Math.max(...periods.map(monthsOfDays));
  const answer = await analyze({
    input: {
      lines: packed,
      openingLines: null,
      comparativeLines: before?.packed ?? null,
      comparativeMonths: months,
      periodLabel: `${periodLabel} · konsolide`,
      companyName: `Konsolide (${ready.length} şirket)`,
      periodEnd:
        periods
          .map(({ endDate }) => endDate)
          .sort()
          .at(-1) ?? '',
      interimMonths: months,
      sourceType: 'ELLE',
      parameters: legalParameterSet(db).set,
      options: { acceptWarnings: true },
    },
    context: NO_CONTEXT,
  });
  if (answer.blocked) {
    const gap = netOf(combined.lines).minus(netOf(ready.flatMap(({ lines }) => lines)));
    return gap.isZero()
      ? unavailable('Birleşik mizan analiz edilemedi.', ...answer.reasons)
      : unavailable(
          `Eliminasyonların borç ve alacak tarafı ${formatTRY(gap.abs())} farklı; birleşik mizan bu yüzden denk değil. Alacağı ve borcu aynı tutarda azaltın.`,
        );
  }

  const { records } = answer;
  const runIds = slots.map(({ runId }) => runId);
  const without = slots.filter(({ runId }) => !runId).map(({ name }) => name);
  const incomplete = without.length ? `${without.join(', ')} olmadan hesaplandı.` : undefined;
  const lacking = incomplete ?? differing?.text;
  /** On one day, the companies' balances add up whichever months came before. */
  const lackingBalances = incomplete ?? (differing?.isSameDay ? undefined : differing?.text);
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
      consolidatedLines(db, records, 'bilanco', runIds, lackingBalances ?? withoutOpening[0]),
      setImmediate,
    ),
    incomeStatement: await withPauses(
      consolidatedLines(db, records, 'gelir_tablosu', runIds, lacking ?? closed[0]),
      setImmediate,
    ),
    ratios: records.ratios
      .filter(({ code }) => CONSOLIDATION_RATIOS.includes(code))
      .map(({ code, name, unit, band, detail: { figure } }) => {
        // A quotient of a partial income says nothing.
        if (closed[0] && INCOME_RATIOS.includes(code))
          return {
            code,
            name,
            unit,
            band: null,
            bandLabel: null,
            value: toFigureDto(missing(closed[0], [], [], figure.unit)),
          };
        return {
          code,
          name,
          unit,
          value: markedBy(
            figure,
            [],
            (BALANCE_RATIOS.includes(code) ? lackingBalances : lacking) ??
              (RATIOS_WITHOUT_BALANCES.includes(code) ? undefined : withoutOpening[0]),
          ),
          band: bandLabels.has(band) ? band : null,
          bandLabel: bandLabels.get(band) ?? null,
        };
      }),
  };
}
