import { type EngineEntry, entryNet, entrySource, ledgerKeyOf } from '../../belge/muavin/entry.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { estimated, type Figure, figure } from '../../money/figure.ts';
import { bigIntToMinor, fromMinor, sumMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatInteger } from '../../text/display.ts';
import { type Coverage, coverageWarnings } from '../mektup/balances.ts';

export const AGING_DIRECTIONS = ['alacak', 'borc'] as const;
export type AgingDirection = (typeof AGING_DIRECTIONS)[number];
export const AGING_DIRECTION_LABELS: Readonly<Record<AgingDirection, string>> = {
  alacak: 'Alacaklar',
  borc: 'Borçlar',
};
/** The group in which the chart of accounts keeps each direction's counterparties. */
export const AGING_USUAL_GROUPS: Readonly<Record<AgingDirection, string>> = { alacak: '120', borc: '320' };

/** The accounts that the ledger must hold: of all accounts those that the direction is mostly about. */
export const agedGroup = ({ direction, accountPrefix }: Pick<AgingOptions, 'direction' | 'accountPrefix'>) =>
  accountPrefix || AGING_USUAL_GROUPS[direction];

const OLDEST_BUCKET = { code: 'g366', label: '365 günden eski', maxDays: Infinity };
export const AGING_BUCKETS = [
  { code: 'g0_30', label: '0–30 gün', maxDays: 30 },
  { code: 'g31_60', label: '31–60 gün', maxDays: 60 },
  { code: 'g61_90', label: '61–90 gün', maxDays: 90 },
  { code: 'g91_180', label: '91–180 gün', maxDays: 180 },
  { code: 'g181_365', label: '181–365 gün', maxDays: 365 },
  OLDEST_BUCKET,
];

/** By which columns all counterparties can be sorted; the buckets by their codes. */
export const AGING_ORDERS = ['kod', 'unvan', 'bakiye', 'enEski', ...AGING_BUCKETS.map(({ code }) => code)];

const METHOD_NOTE =
  'Ödemeler en eski açık kalemden başlayarak kapatılır (FIFO); yaş vadeden değil hareket tarihinden sayılır; devreden bakiye, önceki dönemin muavininde aynı bakiyeyi veren açık kalemler varsa onların, yoksa devir kaydının tarihinden yaşlanır ve muavinin son günündeki kapanış fişi sayılmaz.';

export const ONLY_COUNTERPARTIES = 'Bütün hesapları içeren defterin yalnız cari hesap hareketleri okundu.';

/** As many counterparties as the window takes in one piece. */
export const AGING_PAGE_SIZE = 500;

/** How many sources and open items a row names: few among thousands of counterparties, many for chosen ones. */
const MOST_LISTED = { all: 3, chosen: 500 };

export interface AgingOptions {
  asOf: string;
  /** The first day of the fiscal year in which that day lies. */
  yearStart: string;
  direction: AgingDirection;
  accountPrefix: string;
  keys?: readonly string[] | null;
  /** What the ledger holds: the balances of a part of the year are partial. */
  coverage: Coverage;
}

interface Item extends Pick<EngineEntry, 'id' | 'txDate' | 'rowNo' | 'documentNo' | 'description'> {
  amount: bigint;
}

interface Account {
  accountCode: string;
  counterpartyCode: string | null;
  counterpartyName: string;
  accountName: string;
  balance: bigint;
  /** It has entries on accounts of the asked side, and not only on those of the other. */
  isOfSide: boolean;
  entryCount: number;
  sources: SourceRef[];
  /** What raised the balance. */
  items: Item[];
}

const newestFirstItem = (a: Item, b: Item) =>
  a.txDate === b.txDate ? (b.rowNo ?? 0) - (a.rowNo ?? 0) : a.txDate < b.txDate ? 1 : -1;

/** Payments and advances alike settle the oldest items, so the balance is made up of the newest. Oldest first. */
function openItemsOf({ items, balance }: Account, asOf: string) {
  let left = balance;
  const open = [];
  for (const { id, txDate, documentNo, description, amount } of items.sort(newestFirstItem)) {
    if (left <= 0n) break;
    left -= amount;
    const remaining = left < 0n ? amount + left : amount;
    const ageDays = daysBetween(txDate, asOf) ?? 0;
    open.push({
      entryId: id,
      txDate,
      documentNo: documentNo ?? null,
      description: description ?? null,
      originalMinor: bigIntToMinor(amount),
      remainingMinor: bigIntToMinor(remaining),
      ageDays,
      bucketCode: (AGING_BUCKETS.find(({ maxDays }) => ageDays <= maxDays) ?? OLDEST_BUCKET).code,
    });
  }
  return open.reverse();
}

type Exact = (minor: bigint, sources?: readonly SourceRef[]) => Figure;

const exactUnless =
  (gaps: readonly string[]): Exact =>
  (minor, sources = []) =>
    figure(fromMinor(minor), sources, {
      unit: 'para',
      ...(gaps.length > 0 && { status: 'kismi', note: gaps.join(' ') }),
    });

const bucketFigures = (sums: ReadonlyMap<string, bigint>) =>
  AGING_BUCKETS.map(({ code, label }) => ({
    code,
    label,
    amount: estimated(fromMinor(sums.get(code) ?? 0n), [], undefined, 'para'),
  }));

function agingRow(
  key: string,
  account: Account,
  asOf: string,
  mostListed: number,
  totals: Map<string, bigint>,
  exact: Exact,
) {
  const open = openItemsOf(account, asOf);
  const buckets = new Map<string, bigint>();
  for (const { bucketCode, remainingMinor } of open)
    for (const sums of [buckets, totals])
      sums.set(bucketCode, (sums.get(bucketCode) ?? 0n) + BigInt(remainingMinor));
  const more = account.entryCount - account.sources.length;
  const sources = more
    ? [...account.sources, src('hesap', `${key}.diger`, `… ve ${formatInteger(more)} hareket daha`)]
    : account.sources;
  return {
    key,
    name: account.counterpartyName || account.accountName || key,
    balance: exact(account.balance, sources),
    buckets: bucketFigures(buckets),
    oldestOpenDate: open[0]?.txDate ?? null,
    oldestOpenDays: open[0]?.ageDays ?? null,
    unapplied: account.balance < 0n ? exact(-account.balance, sources) : null,
    openItems: open.slice(0, mostListed),
    openItemCount: open.length,
  };
}

/** Payables are no receivables that were overpaid, nor the other way round. */
const OTHER_SIDE: Readonly<Record<AgingOptions['direction'], RegExp>> = { alacak: /^[34]/, borc: /^[12]/ };

/** The accounts as they stand at the date, with what raised their balances. */
function* readAccounts(
  entries: Iterable<EngineEntry | null>,
  { asOf, direction, accountPrefix, keys }: Omit<AgingOptions, 'coverage' | 'yearStart'>,
  mostListed: number,
) {
  const accounts = new Map<string, Account>();
  let [entryCount, excludedAfterAsOf, hasOthers] = [0, 0, false];
  yield* forEachInSteps(entries, (entry) => {
    hasOthers ||= !entry;
    if (!entry) return;
    const key = ledgerKeyOf(entry);
    if (!entry.accountCode.startsWith(accountPrefix) || (keys && !keys.includes(key))) return;
    if (entry.txDate > asOf) return void excludedAfterAsOf++;
    entryCount++;
    const account = accounts.get(key) ?? {
      accountCode: entry.accountCode,
      counterpartyCode: entry.counterpartyCode,
      counterpartyName: '',
      accountName: '',
      balance: 0n,
      isOfSide: false,
      entryCount: 0,
      sources: [],
      items: [],
    };
    accounts.set(key, account);
    const amount = direction === 'alacak' ? entryNet(entry) : -entryNet(entry);
    account.counterpartyName ||= entry.counterpartyName?.trim() ?? '';
    account.accountName ||= entry.accountName?.trim() ?? '';
    account.balance += amount;
    account.isOfSide ||= !OTHER_SIDE[direction].test(entry.accountCode);
    if (account.entryCount++ < mostListed) account.sources.push(entrySource(entry));
    const { id, txDate, rowNo, documentNo, description } = entry;
    if (amount > 0n) account.items.push({ id, txDate, rowNo, documentNo, description, amount });
  });
  return { accounts, entryCount, excludedAfterAsOf, hasOthers };
}

/** What each counterparty still owes at the end of a ledger, as entries of the days on which it arose. */
export function* openEntriesOf(
  entries: Iterable<EngineEntry>,
  batchId: string,
  options: Omit<AgingOptions, 'coverage' | 'yearStart'>,
): Steps<Map<string, { balance: bigint; entries: EngineEntry[] }>> {
  const { accounts } = yield* readAccounts(entries, options, 0);
  const open = new Map<string, { balance: bigint; entries: EngineEntry[] }>();
  for (const [key, account] of accounts) {
    const { accountCode, accountName, counterpartyCode, counterpartyName, balance } = account;
    if (balance <= 0n) continue;
    const whose = { batchId, accountCode, accountName, counterpartyCode, counterpartyName };
    open.set(key, {
      balance,
      entries: openItemsOf(account, options.asOf).map((item) => {
        const { entryId: id, txDate, documentNo, description, remainingMinor } = item;
        const [debitMinor, creditMinor] =
          options.direction === 'alacak' ? [BigInt(remainingMinor), 0n] : [0n, BigInt(remainingMinor)];
        return { ...whose, id, txDate, documentNo, description, debitMinor, creditMinor };
      }),
    });
  }
  return open;
}

/**
 * Who has an open balance at the date, the largest first, and how old its items are. An empty entry stands for one that
 * is no counterparty's.
 */
export function* buildAging(entries: Iterable<EngineEntry | null>, options: AgingOptions) {
  const { asOf, yearStart, keys, direction, accountPrefix, coverage } = options;
  const mostListed = keys ? MOST_LISTED.chosen : MOST_LISTED.all;
  const gaps = coverageWarnings(coverage, yearStart, asOf);
  const exact = exactUnless(gaps);
  const { accounts, entryCount, excludedAfterAsOf, hasOthers } = yield* readAccounts(
    entries,
    options,
    mostListed,
  );
  const unsettled = [...accounts].filter(([, { balance }]) => balance !== 0n);
  const open = unsettled
    .filter(([, { balance, isOfSide }]) => balance > 0n || isOfSide || keys || accountPrefix)
    .sort(([, a], [, b]) => Number(b.balance - a.balance));
  const totals = new Map<string, bigint>();
  const rows = [];
  for (const [key, account] of open) {
    rows.push(agingRow(key, account, asOf, mostListed, totals, exact));
    yield;
  }
  const balances = open.map(([, { balance }]) => balance);
  const overpaid = balances.filter((balance) => balance < 0n);
  const settled = accounts.size - unsettled.length;
  const ofOtherSide = unsettled.length - open.length;
  const sources = [src('hesap', 'cari-bakiyeleri', `${formatInteger(open.length)} carinin bakiyesi`)];
  return {
    asOf,
    direction,
    rows,
    totalBalance: exact(sumMinor(balances), sources),
    totalUnapplied: exact(-sumMinor(overpaid), sources),
    totals: bucketFigures(totals),
    entryCount,
    excludedAfterAsOf,
    methodNote: METHOD_NOTE,
    notes: [
      ...gaps,
      hasOthers && ONLY_COUNTERPARTIES,
      !entryCount && 'Bu hesap grubunda rapor tarihine kadar hareket yok.',
      excludedAfterAsOf &&
        `${formatInteger(excludedAfterAsOf)} hareket rapor tarihinden sonra olduğu için sayılmadı.`,
      ofOtherSide &&
        `${formatInteger(ofOtherSide)} cari yalnız öbür yönün hesaplarında bakiye verdiği için listelenmedi.`,
      settled && `Bakiyesi kapanmış ${formatInteger(settled)} cari listelenmedi.`,
      overpaid.length &&
        `${formatInteger(overpaid.length)} cari ters bakiye veriyor (avans ya da fazla ödeme); açık bakiye toplamından düşülür, hiçbir kovaya girmez.`,
    ].flatMap((note) => note || []),
  };
}
