/*
 * Shows how old each counterparty's open balance is at a given date. buildAging sets aside entries
 * after that date, has the rest grouped into parties, selects those that belong to the asked
 * direction, and turns each into a row whose open items are spread over age buckets. A positive
 * balance is a receivable, so for payables the sign is flipped throughout. Each row also adds its
 * items to one shared map of totals, which is therefore complete only after the last row. The work
 * is done in a generator that yields between steps.
 */
import { anaHesapKodu } from '../../analiz/accounts/account-code.ts';
import { type EngineEntry, entryNet, entrySource, wholeNet } from '../../belge/muavin/entry.ts';
import {
  type CustomerOf,
  type OpenItem,
  openItemsOf,
  type Party,
  partiesOf,
} from '../../belge/muavin/open-items.ts';
import { forEachInSteps } from '../../data/steps.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { estimated, type Figure, figure } from '../../money/figure.ts';
import { bigIntToMinor, fromMinor, sumMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { partyKey } from '../../text/party-key.ts';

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
/**
 * The first bucket whose bound isn't exceeded takes an item, so the bounds must rise: 30 days
 * falls into g0_30, 31 days into g31_60, and 366 days into the last one, which has no upper bound.
 */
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
  'Ödemeler en eski açık kalemden başlayarak kapatılır (FIFO); yaş vadeden değil hareket tarihinden sayılır. Karşılıksız çıkan çek ve geri dönen ödeme, eski faturanın değil geri döndüğü günün tarihinden yaşlanır. Devreden bakiye, önceki dönemin muavinindeki açık kalemlerin tarihinden, muavin yoksa devir kaydının tarihinden yaşlanır; kapanış fişleri sayılmaz.';
const OF_ONE_GROUP =
  'Yalnız bir hesap grubu okunduğu için başka bir gruptan aktarılan bakiye aktarma gününden yaşlanır, ayrı duran avanslar (340, 159) düşülmez.';

export const ONLY_COUNTERPARTIES = 'Bütün hesapları içeren defterin yalnız cari hesap hareketleri okundu.';

/** As many counterparties as the window takes in one piece. */
export const AGING_PAGE_SIZE = 500;

/** How many sources and open items a row names: few among thousands of counterparties, many for chosen ones. */
const MOST_LISTED = { all: 3, chosen: 500 };

export interface AgingOptions {
  asOf: string;
  direction: AgingDirection;
  accountPrefix: string;
  /** Only the counterparties that have one of these codes. */
  keys?: readonly string[] | null;
  currency: string;
  customerOf: CustomerOf;
  /** Codes that vouchers have shown to be one counterparty's: after an opening its entries may stand under one alone. */
  joined: Iterable<string>;
  /** What the ledgers lack: their balances are partial. */
  missing: string | null;
  /** Where the ledgers contradict each other. */
  contradiction?: string | null;
  /** Of a whole ledger only the counterparties' entries were read. */
  hasOthers: boolean;
}

/**
 * Both amounts lose their sign here, since the direction is already known: the original is the
 * whole entry, the remainder what is still open of it.
 */
function toOpenItem({ entry, open }: OpenItem, asOf: string) {
  const { id, txDate, documentNo = null, description = null } = entry;
  // If no number of days can be told, the item counts as 0 days old and lands in the youngest
  // bucket.
  const ageDays = daysBetween(txDate, asOf) ?? 0;
  return {
    entryId: id,
    txDate,
    documentNo,
    description,
    originalMinor: sizeOf(wholeNet(entry)),
    remainingMinor: sizeOf(open),
    ageDays,
    bucketCode: (AGING_BUCKETS.find(({ maxDays }) => ageDays <= maxDays) ?? OLDEST_BUCKET).code,
  };
}

const sizeOf = (minor: bigint): number => Math.abs(bigIntToMinor(minor));

type Exact = (minor: bigint, sources?: readonly SourceRef[], gap?: string | null) => Figure;

/**
 * The outer call fixes what the ledgers lack as a whole, the inner one may add a gap of a single
 * row. As soon as either gives a note the figure is marked kismi; with neither it carries no
 * status or note.
 */
const exactUnless =
  (missing: string | null): Exact =>
  (minor, sources = [], gap = null) => {
    const note = [missing, gap].filter(Boolean).join(' ');
    return figure(fromMinor(minor), sources, { unit: 'para', ...(note && { status: 'kismi', note }) });
  };

const AGE_UNKNOWN = {
  acilis: 'Devreden bakiye önceki dönemin muaviniyle açıklanamadı; yaşı devir kaydının gününden sayıldı.',
  sonradan:
    'Dönemi yüklendikten sonra girilen hareketin günü bilinmiyor; yaşı o dönemin son gününden sayıldı, daha eski olabilir. Kesin yaş için o dönemin muavinini yeniden yükleyin.',
};

/**
 * A bucket without items still gets a figure of zero, so every row and the totals have the same
 * columns. The amounts are estimates because they rest on the assumption that payments settle the
 * oldest items first.
 */
const bucketFigures = (sums: ReadonlyMap<string, bigint>) =>
  AGING_BUCKETS.map(({ code, label }) => ({
    code,
    label,
    amount: estimated(fromMinor(sums.get(code) ?? 0n), [], undefined, 'para'),
  }));

function agingRow(
  { key, name, balance, entries }: Party,
  { asOf, direction }: AgingOptions,
  mostListed: number,
  totals: Map<string, bigint>,
  exact: Exact,
) {
  // Positive now means open in the asked direction, whichever that is: under borc a balance of
  // -700 becomes 700.
  const owed = direction === 'alacak' ? balance : -balance;
  // A party with an opposite balance gets no items and so touches no bucket; its amount appears as
  // unapplied instead.
  const items = owed > 0n ? openItemsOf({ entries }) : [];
  // Oldest first: the oldest date and age below are read from the first item, and cutting the list
  // keeps the oldest ones.
  const open = items.map((item) => toOpenItem(item, asOf)).sort((a, b) => b.ageDays - a.ageDays);
  const buckets = new Map<string, bigint>();
  // Runs over all open items, not just the listed ones, so the buckets stay complete when the row
  // shows only a few.
  for (const { bucketCode, remainingMinor } of open)
    for (const sums of [buckets, totals])
      sums.set(bucketCode, (sums.get(bucketCode) ?? 0n) + BigInt(remainingMinor));
  const listed = entries.slice(0, mostListed).map(entrySource);
  // The entries that aren't listed are summed up in one last source: of 10 entries with a limit of
  // 3, three are named and the fourth source stands for the other 7.
  const more = entries.length - listed.length;
  const sources = more
    ? [...listed, src('hesap', `${key}.diger`, `… ve ${formatInteger(more)} hareket daha`)]
    : listed;
  // A set, so that a reason shared by many open items is told once. Entries that are already
  // settled don't matter here, because their age isn't shown.
  const unknown = new Set(items.flatMap(({ entry }) => entry.ageUnknown ?? []));
  const gap = Array.from(unknown, (why) => AGE_UNKNOWN[why]).join(' ') || null;
  return {
    key,
    name,
    balance: exact(owed, sources, gap),
    buckets: bucketFigures(buckets),
    oldestOpenDate: open[0]?.txDate ?? null,
    oldestOpenDays: open[0]?.ageDays ?? null,
    unapplied: owed < 0n ? exact(-owed, sources) : null,
    openItems: open.slice(0, mostListed),
    openItemCount: open.length,
  };
}

/** Payables are no receivables that were overpaid, nor the other way round. */
const OTHER_SIDE: Readonly<Record<AgingOptions['direction'], RegExp>> = { alacak: /^[34]/, borc: /^[12]/ };

/** The account on which each direction's counterparties have paid, or were paid, before an invoice. */
const ADVANCES: Readonly<Record<AgingDirection, string>> = { alacak: '340', borc: '159' };
const MOST_NAMED = 3;

/** No voucher has set an advance off against the invoice for which it may have been, and only the names tell whose both are. */
function advancesBeside(
  open: readonly Party[],
  unsettled: readonly Party[],
  { direction, currency, customerOf }: AgingOptions,
): string | null {
  const account = ADVANCES[direction];
  const sign = direction === 'alacak' ? 1n : -1n;
  // Every entry of the party must lie on the advance account. If it has other accounts as well,
  // its balance already nets the advance against them.
  const isAdvance = ({ all, balance }: Party) =>
    balance * sign < 0n && all.every((entry) => anaHesapKodu(entry.accountCode) === account);
  // Only parties that owe in the asked direction are candidates, keyed by folded name so that
  // small differences in spelling still meet.
  const owing = Map.groupBy(
    open.filter(({ balance }) => balance * sign > 0n),
    ({ name }) => partyKey(name),
  );
  const customersOf = ({ keys }: Party) => keys.flatMap((key) => customerOf(key) ?? []);
  // An empty name key is passed over, or nameless parties would match each other. A pair in which
  // both sides are linked to a customer is no match either: then the links decide who is who, not
  // the name.
  const beside = unsettled.filter(
    (party) =>
      isAdvance(party) &&
      partyKey(party.name) &&
      owing.get(partyKey(party.name))?.some((one) => !customersOf(one).length || !customersOf(party).length),
  );
  if (!beside.length) return null;
  // Of five such parties three are named and the text adds that there are two more.
  const named = beside
    .slice(0, MOST_NAMED)
    .map(({ key, name, balance }) => `${name} (${key}) ${formatMoneyMinor(sizeOf(balance), currency)}`);
  const more = beside.length - named.length;
  const [owed, way] =
    direction === 'alacak'
      ? ['alacak', 'Mahsup fişini işleyin veya avans hesabının kodunu da müşteriye bağlayın']
      : ['borç', 'Mahsup fişini işleyin'];
  return `Açık faturası olan carilerin avansı ${account} hesabında ayrıca duruyor: ${named.join(', ')}${more ? ` ve ${formatInteger(more)} cari daha` : ''}. Fatura bu avansla ödendiyse ${owed} o kadar azdır. ${way}.`;
}

/** Who has an open balance at the date, the largest first, and how old its items are. */
export function* buildAging(entries: Iterable<EngineEntry>, options: AgingOptions) {
  const { asOf, keys, direction, accountPrefix, customerOf, joined } = options;
  const { missing, contradiction, hasOthers } = options;
  const mostListed = keys ? MOST_LISTED.chosen : MOST_LISTED.all;
  const exact = exactUnless(missing);
  const counted: EngineEntry[] = [];
  let excludedAfterAsOf = 0;
  // Later entries are counted as well as left out, so that the notes can say how many there were.
  yield* forEachInSteps(entries, (entry) => {
    if (entry.txDate > asOf) excludedAfterAsOf++;
    else counted.push(entry);
  });
  const all = yield* partiesOf(counted, { customerOf });
  // Choosing comes after grouping, so a party found by one of its codes keeps the entries booked
  // under its other codes.
  const parties = keys ? all.filter((party) => party.keys.some((key) => keys.includes(key))) : all;
  const unsettled = parties.filter(({ balance }) => balance !== 0n);
  const sign = direction === 'alacak' ? 1n : -1n;
  // Looks at each account of the party by itself. For receivables, a 120 account with a net of
  // -200 is an overpayment, while a 320 account with -200 is an ordinary payable and doesn't
  // count.
  const isOverpaid = ({ all: own }: Party) =>
    Array.from(Map.groupBy(own, ({ accountCode }) => accountCode)).some(
      ([account, of]) => !OTHER_SIDE[direction].test(account) && sumMinor(of.map(entryNet)) * sign < 0n,
    );
  // A balance against the direction is listed only if parties or an account group were chosen, or
  // if it is an overpayment. The sort puts the largest open balance first and overpaid parties
  // last; the bigint difference has to become a number because sort accepts no bigint.
  const open = unsettled
    .filter((party) => party.balance * sign > 0n || keys || accountPrefix || isOverpaid(party))
    .sort((a, b) => Number((b.balance - a.balance) * sign));
  const joinedCodes = Map.groupBy(joined, customerOf);
  const withJoined = (codes: readonly string[]) => [
    ...new Set([...codes, ...codes.flatMap((code) => joinedCodes.get(customerOf(code)) ?? [])]),
  ];
  const totals = new Map<string, bigint>();
  const rows = [];
  for (const party of open) {
    rows.push({ ...agingRow(party, options, mostListed, totals, exact), keys: withJoined(party.keys) });
    // Hands control back after each row, since one party may have many entries to match.
    yield;
  }
  const balances = open.map(({ balance }) => balance * sign);
  // With balances of 700, 500 and -200 the total balance is 1000 and the unapplied total 200. The
  // buckets take nothing from the overpaid party.
  const overpaid = balances.filter((balance) => balance < 0n);
  const settled = parties.length - unsettled.length;
  // These have a balance but failed the selection above, so they are told apart from the settled
  // ones in the notes.
  const ofOtherSide = unsettled.length - open.length;
  const sources = [src('hesap', 'cari-bakiyeleri', `${formatInteger(open.length)} carinin bakiyesi`)];
  // The notes may be null, false or 0 where a condition doesn't hold; the closing flatMap drops
  // those, so a count can serve directly as its own condition.
  return {
    asOf,
    direction,
    rows,
    /** The codes of each counterparty, also of those that aren't listed, and the old ones under which its items arose. */
    partyCodes: parties.map(({ keys: codes, entries: own }) => ({
      codes: withJoined(codes),
      former: [...new Set(own.flatMap(({ formerCodes = [] }) => formerCodes))],
      isCollected: own.some((entry) => entry.isCollected),
    })),
    totalBalance: exact(sumMinor(balances), sources),
    totalUnapplied: exact(-sumMinor(overpaid), sources),
    totals: bucketFigures(totals),
    entryCount: counted.length,
    excludedAfterAsOf,
    methodNote: accountPrefix ? `${METHOD_NOTE} ${OF_ONE_GROUP}` : METHOD_NOTE,
    notes: [
      missing,
      contradiction,
      advancesBeside(open, unsettled, options),
      hasOthers && ONLY_COUNTERPARTIES,
      !counted.length && 'Bu hesap grubunda rapor tarihine kadar hareket yok.',
      excludedAfterAsOf &&
        `${formatInteger(excludedAfterAsOf)} hareket rapor tarihinden sonra olduğu için sayılmadı.`,
      ofOtherSide &&
        `${formatInteger(ofOtherSide)} cari öbür yönün hesaplarından bakiye verdiği için listelenmedi.`,
      settled && `Bakiyesi kapanmış ${formatInteger(settled)} cari listelenmedi.`,
      overpaid.length &&
        `${formatInteger(overpaid.length)} cari ters bakiye veriyor (avans ya da fazla ödeme); açık bakiye toplamından düşülür, hiçbir kovaya girmez.`,
    ].flatMap((note) => note || []),
  };
}
