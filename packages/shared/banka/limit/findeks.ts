// The limits and risks that banks report, for one company or for the group.
import { daysBetween, isIsoDate } from '../../dates/iso-date.ts';
import { combineDiff, combineSum } from '../../money/combine.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { mergeSources } from '../../money/merge-sources.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoney } from '../../text/display.ts';
import { compareText } from '../../text/folding.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import type { EngineLimit } from '../kredi/records.ts';
import { inScopeWord } from '../kredi/scope.ts';
import {
  FINDEKS_MAX_AGE_DAYS,
  LIMIT_USAGE_BREACH_RATIO,
  LIMIT_USAGE_WARN_RATIO,
  type LimitAmount,
  type UsageBand,
} from './thresholds.ts';

type Pair = Record<'limit' | 'risk', Figure>;

/**
 * `band` is null exactly when `usage` has no value.
 */
export interface LimitUsage extends Pair {
  available: Figure;
  usage: Figure;
  band: UsageBand | null;
}

export interface FindeksBank extends LimitUsage {
  bankId: string;
  cash: Pair;
  noncash: Pair;
  reportDates: string[];
  /**
   * False for a bank that is listed without any limit record, as `unreportedBank` makes it.
   */
  recorded: boolean;
  /** The notes of the figures whose records disagree. */
  conflicts: string[];
  /** Of a group: the companies whose own limit is full, whatever the group's figures say. */
  fullLimits: string[];
  /** The day on which its limit had to be renewed. */
  lapsedOn: string | null;
  /** What was drawn after the reports: neither their risk nor what is left of the limit knows of it. */
  drawnSince: ReadonlyMap<string, Decimal>;
  sources: SourceRef[];
}

export interface FindeksBalances extends LimitUsage {
  scope: 'grup' | 'sirket';
  currency: string;
  banks: FindeksBank[];
}

/**
 * Both bounds belong to the band above them: a usage equal to the warning ratio already warns. The
 * breach is tested first, or a usage past both ratios would only be reported as a warning.
 */
export function usageBand(usage: Decimal): UsageBand {
  if (usage.gte(LIMIT_USAGE_BREACH_RATIO.value)) return 'asim';
  return usage.gte(LIMIT_USAGE_WARN_RATIO.value) ? 'uyari' : 'normal';
}

/**
 * Gives a ratio, not a number of percent: a risk of 750 on a limit of 1000 is 0.75. A limit of
 * zero is told apart from an unknown one, because the two need different notes and neither can be
 * divided by.
 */
function usageFigure({ limit, risk }: Pair, sources: readonly SourceRef[]): Figure {
  if (!limit.value || !risk.value)
    return missing(
      'Limit veya risk bilgisi eksik olduğu için kullanım oranı hesaplanmadı.',
      sources,
      [],
      'yuzde',
    );
  if (!limit.value.greaterThan(0))
    return missing('Limit sıfır olduğu için kullanım oranı hesaplanmadı.', sources, [], 'yuzde');
  // Limit and risk may lack the same thing, such as one company's record, which is to be named
  // once.
  const lacking = [...new Set([limit, risk].flatMap((one) => one.missing ?? []))];
  const usage = risk.value.dividedBy(limit.value);
  return lacking.length
    ? partial(usage, sources, lacking, 'yuzde')
    : figure(usage, sources, { unit: 'yuzde' });
}

function usageOf(pair: Pair): LimitUsage {
  const sources = mergeSources([...pair.limit.sources, ...pair.risk.sources]);
  const usage = usageFigure(pair, sources);
  // The sources are set to the merged list, so that the free limit and the usage cite the same
  // records.
  const available = { ...combineDiff(pair.limit, pair.risk, 'para', 'Kullanılabilir limit'), sources };
  // A usage of zero is still a `Decimal` object and thus truthy, so it gets a band; only null
  // passes through as null.
  return { ...pair, available, usage, band: usage.value && usageBand(usage.value) };
}

/** The active records of each bank, the banks in the order of their ids. */
function recordsByBank(records: readonly EngineLimit[], companyId?: string | null, currency?: string) {
  const kept = records.filter(
    (record) =>
      record.status === 'aktif' &&
      inScopeWord(companyId, record.companyId) &&
      inScopeWord(currency, record.currency),
  );
  // `bankOf` takes the records of one bank at a time, so the grouping has to come first.
  return [...Map.groupBy(kept, (record) => record.bankId)].sort(([a], [b]) => compareText(a, b));
}

/**
 * ISO dates sort correctly as text, oldest first. Records without a valid date drop out, so the
 * list can be shorter than the records.
 */
const reportDatesOf = (records: readonly EngineLimit[]) =>
  records
    .map((record) => record.reportDate)
    .filter(isIsoDate)
    .sort();

/**
 * Keeps the newest report of each company on its own, so a company that reported in May stays
 * beside one that reported in June. Without this step, an older report of the same company would
 * look like a conflict in `pickValue`.
 */
const latestPerCompany = (records: readonly EngineLimit[]) =>
  [...Map.groupBy(records, (record) => record.companyId).values()].flatMap((own) => {
    const latest = reportDatesOf(own).at(-1);
    // Once a company has one dated record, its undated ones are dropped; if it has none, all of
    // them stay.
    return own.filter((record) => !latest || record.reportDate === latest);
  });

export const limitSource = (
  { id, bankId, companyId, reportDate }: EngineLimit,
  labeler: Labeler,
): SourceRef =>
  src(
    'kayit',
    id,
    [labeler.bank(bankId), labeler.company(companyId), `limit kaydı ${formatDateTR(reportDate ?? '')}`].join(
      ' · ',
    ),
    { table: 'bank_limits', ...(reportDate && { date: reportDate }) },
  );

/** What each company's own report says; only a group's view needs it said. */
const fullLimitsOf = (records: readonly EngineLimit[], labeler: Labeler): string[] =>
  records.flatMap(({ companyId, totalLimitMinor: limit, totalRiskMinor: risk }) =>
    limit && risk !== null && usageBand(fromMinor(risk).dividedBy(fromMinor(limit))) === 'asim'
      ? `${labeler.company(companyId)} şirketinin kendi limiti dolu.`
      : [],
  );

/**
 * Adds to the figure's own note instead of replacing it, and returns a copy, so the figure passed
 * in keeps its text.
 */
const withNotes = (figure: Figure, notes: readonly string[]): Figure =>
  notes.length ? { ...figure, note: [figure.note, ...notes].filter(Boolean).join(' ') } : figure;

/**
 * The list of missing things stays empty: the figure is left out on purpose, and nobody has to
 * enter anything.
 */
const notInGroup = (label: string) =>
  missing(
    `Tüm şirketler görünümünde ${label} gösterilmez: ortak grup rakamı yalnız toplam limit ve risk içindir.`,
    [],
    [],
    'para',
  );

export const lapsedText = (bankName: string, lapsedOn: string): string =>
  `${bankName} limitinin yenileme tarihi ${formatDateTR(lapsedOn)} gününde geçti; banka yenilemeden boş limiti kullandırmayabilir.`;

/**
 * Expects records of one bank and one currency, already narrowed to each company's latest report,
 * since any two different amounts for a field count as a conflict. An empty list is allowed and
 * gives figures that are all missing.
 */
function bankOf(
  bankId: string,
  records: readonly EngineLimit[],
  group: boolean,
  labeler: Labeler,
): FindeksBank {
  const name = labeler.bank(bankId);
  const sources = records.map((record) => limitSource(record, labeler));
  const conflicts: string[] = [];

  // The earliest lapsed day stands for the bank when several companies' limits have lapsed.
  const lapsedOn = records
    .flatMap((record) => record.lapsedOn ?? [])
    .sort()
    .at(0);
  // Drawings are summed across the records, unlike the reported figures, and stay apart by
  // currency because no rate is at hand to join them.
  const drawnSince = new Map<string, Decimal>();
  for (const [currency, amount] of records.flatMap((record) => [...(record.drawnSince ?? [])]))
    drawnSince.set(currency, amount.plus(drawnSince.get(currency) ?? ZERO));
  const drawn = [...drawnSince].map(
    ([currency, amount]) => `${name} raporundan sonra kullanılan ${formatMoney(amount, currency)}`,
  );
  // A group's figure is one number that each company's report repeats: it is never added up.
  const pickValue = (field: LimitAmount, label: string): Figure => {
    // The set keeps one copy of each amount, so 500n and 500n leave `other` undefined, while 500n
    // and 600n put 600n there and mean a conflict. Null is skipped, but 0n stays a real amount.
    const [value, other] = new Set(records.flatMap((record) => record[field] ?? []));
    if (value === undefined)
      return missing(`${name} için ${label} girilmemiş; bilgi eksik.`, sources, [`${name} ${label}`], 'para');
    // The checks from here on run in order of weight, and the first that fits gives the only
    // reason shown: a company without the amount, then a lapsed limit, then later drawings.
    const lacking = group ? records.filter((record) => record[field] == null) : [];
    if (other === undefined && lacking.length) {
      const names = [...new Set(lacking.map(({ companyId }) => labeler.company(companyId)))];
      const note = `${name} için ${label} şu şirketlerin kaydında yok: ${names.join(', ')}. Grubun tamamı olmayabilir.`;
      return partial(fromMinor(value), sources, names, 'para', note);
    }
    // The ending covers the group, total, cash and noncash limits alike; a lapsed limit leaves the
    // risks untouched.
    if (other === undefined && lapsedOn && field.endsWith('LimitMinor'))
      return partial(
        fromMinor(value),
        sources,
        [`${name} limitinin yenilenmesi`],
        'para',
        lapsedText(name, lapsedOn),
      );
    // The drawings aren't split into cash and noncash, so only the overall risks are marked as
    // incomplete.
    if (other === undefined && drawn.length > 0 && (field === 'totalRiskMinor' || field === 'groupRiskMinor'))
      return partial(fromMinor(value), sources, drawn, 'para');
    if (other === undefined) return figure(fromMinor(value), sources, { unit: 'para' });
    const note = `${name} için ${label} kayıtları birbirini tutmuyor; kesin tutar gösterilmez. Findeks kayıtlarını kontrol edin.`;
    // Filled as a side effect, so each field must be picked only once per bank, or its note would
    // be listed twice.
    conflicts.push(note);
    return missing(note, sources, [`${name} ${label}`], 'para');
  };
  // In a group's view only the "group" fields are read; the others give a note in place of a
  // figure and can't add conflicts.
  const pair = (kind: 'group' | 'total' | 'cash' | 'noncash', word: string): Pair =>
    group && kind !== 'group'
      ? { limit: notInGroup(`${word} limiti`), risk: notInGroup(`${word} riski`) }
      : {
          limit: pickValue(`${kind}LimitMinor`, `${word} limiti`),
          risk: pickValue(`${kind}RiskMinor`, `${word} riski`),
        };

  // In the group's view the group fields take the place of the totals, so `limit` and `risk` mean
  // the shared figure there and the company's own figure otherwise.
  const usage = usageOf(group ? pair('group', 'grup') : pair('total', 'toplam'));
  const fullLimits = group ? fullLimitsOf(records, labeler) : [];
  return {
    bankId,
    ...usage,
    usage: withNotes(usage.usage, fullLimits),
    fullLimits,
    lapsedOn: lapsedOn ?? null,
    drawnSince,
    cash: pair('cash', 'nakit'),
    noncash: pair('noncash', 'gayrinakdi'),
    reportDates: [...new Set(reportDatesOf(records))],
    recorded: records.length > 0,
    conflicts,
    sources,
  };
}

/** By how much more is owed than the bank allows, of which its usage doesn't always tell: a limit that was taken back has none. */
export function overrunsOf(
  { available, cash, drawnSince }: Pick<FindeksBank, 'available' | 'cash' | 'drawnSince'>,
  currency: string,
): string[] {
  // With an unknown free limit, the first two tests below give undefined and only the cash test
  // can still speak.
  const left = available.value;
  const drawn = drawnSince.get(currency) ?? ZERO;
  // Room that is left for guarantees can't be drawn in cash.
  const cashOver = cash.limit.value && cash.risk.value?.minus(cash.limit.value);
  // The first two texts exclude each other. With 200 left and 300 drawn since the report, the
  // second tells of 100 over the limit; a limit that is already exceeded is reported without the
  // later drawings. The filter drops the tests that came out false, null or undefined.
  return [
    left?.lessThan(0) && `kayıtlı risk limiti ${formatMoney(left.abs(), currency)} aşıyor.`,
    left?.greaterThanOrEqualTo(0) &&
      left.lessThan(drawn) &&
      `rapordan sonra kullanılanla birlikte risk, limiti ${formatMoney(drawn.minus(left), currency)} aşıyor.`,
    cashOver?.greaterThan(0) && `nakit risk, nakit limiti ${formatMoney(cashOver, currency)} aşıyor.`,
  ].filter((text) => typeof text === 'string');
}

/** A bank without a record of its limit. */
export const unreportedBank = (
  bankId: string,
  { scope }: Pick<FindeksBalances, 'scope'>,
  labeler: Labeler,
): FindeksBank => bankOf(bankId, [], scope === 'grup', labeler);

/** Never partial: with one bank's figure unknown, the free limit could be anything. */
function totalOf(banks: readonly FindeksBank[], label: keyof Pair, labeler: Labeler): Figure {
  // No bank at all must not read as a total of zero.
  if (!banks.length)
    return missing(
      `Bu para biriminde ${label} kaydı bulunmuyor; bilgi bekleniyor.`,
      [],
      [`${label} kaydı`],
      'para',
    );
  const total = combineSum(
    banks.map((bank) => bank[label]),
    'para',
  );
  // A partial figure has a value and so doesn't count as unknown; only a missing or conflicting
  // one withholds the total.
  const unknown = banks.filter((bank) => !bank[label].value).map((bank) => labeler.bank(bank.bankId));
  if (!unknown.length) return total;
  const note = `${label} toplamı hesaplanamadı: ${unknown.join(', ')} için tutar eksik veya çelişkili.`;
  return missing(note, total.sources, unknown, 'para');
}

/** `companyId` is "all" for the group's own figures. */
export function findeksBalances(
  records: readonly EngineLimit[],
  companyId: string,
  currency: string,
  labeler: Labeler = PLAIN_LABELER,
): FindeksBalances {
  // The word "all" does two jobs: it lets every company's records through in `recordsByBank` and
  // makes `bankOf` read the group fields.
  const group = companyId === 'all';
  const banks = recordsByBank(records, companyId, currency).map(([bankId, own]) =>
    bankOf(bankId, latestPerCompany(own), group, labeler),
  );
  // The usage is worked out from the summed limits and risks, not averaged over the banks: 90 of
  // 100 and 0 of 900 give 0.09, though one bank is nearly full.
  const totals = usageOf({ limit: totalOf(banks, 'limit', labeler), risk: totalOf(banks, 'risk', labeler) });
  // Brings each full company limit up to the total with its bank's name, as the total alone would
  // hide it.
  const full = banks.flatMap(({ bankId, fullLimits }) =>
    fullLimits.map((note) => `${labeler.bank(bankId)}: ${note}`),
  );
  return {
    scope: group ? 'grup' : 'sirket',
    currency,
    banks,
    ...totals,
    usage: withNotes(totals.usage, full),
  };
}

export interface FindeksAge {
  bankId: string;
  oldest: string | null;
  newest: string | null;
  oldestAgeDays: number | null;
  /** One company's report that is too old makes the bank's data so. */
  stale: boolean;
  /**
   * Counts the records whose date is absent or not a valid ISO date.
   */
  missingDates: number;
  futureDates: number;
}

/**
 * Looks at all active records, not just each company's latest, so an older report kept beside a
 * newer one still sets `oldest`. An age equal to `maxAgeDays` isn't stale yet. Without any valid
 * date the age is null and `stale` false, and only `missingDates` tells of it.
 */
export const findeksAge = (
  records: readonly EngineLimit[],
  asOf: string,
  {
    maxAgeDays = FINDEKS_MAX_AGE_DAYS.value,
    currency,
    companyId,
  }: { maxAgeDays?: number; currency?: string; companyId?: string } = {},
): FindeksAge[] =>
  recordsByBank(records, companyId, currency).map(([bankId, own]) => {
    const dates = reportDatesOf(own);
    const [oldest = null] = dates;
    const oldestAgeDays = oldest === null ? null : daysBetween(oldest, asOf);
    return {
      bankId,
      oldest,
      newest: dates.at(-1) ?? null,
      oldestAgeDays,
      stale: oldestAgeDays !== null && oldestAgeDays > maxAgeDays,
      missingDates: own.length - dates.length,
      futureDates: dates.filter((date) => date > asOf).length,
    };
  });

/** The largest limit first, unknown ones last. */
export function banksByLimit<Bank extends { bankId: string; limit: Figure }>(
  banks: readonly Bank[],
  labeler: Labeler = PLAIN_LABELER,
): Bank[] {
  // With one limit unknown, the subtraction puts it last: a null first and a known second give 1 −
  // 0 = 1. Two unknown ones give 0, which leaves the order to the names.
  const larger = (a: Decimal | null, b: Decimal | null) =>
    a && b ? b.comparedTo(a) : Number(!a) - Number(!b);
  return banks.toSorted(
    (a, b) =>
      larger(a.limit.value, b.limit.value) || compareText(labeler.bank(a.bankId), labeler.bank(b.bankId)),
  );
}
