/*
 * Compares two lists of entries document by document and gives each document one of four statuses.
 * groupSide nets each list by normalized document number, separateIssuers splits numbers that
 * several counterparties share, sidesOf judges whether the other list mirrors debit and credit,
 * and compareDocument decides. The order matters: splitting changes both maps in place, so it must
 * come before the sides are judged and the documents tallied. Counts and sums cover all documents,
 * while the lines shown are capped.
 */
import { type EngineEntry, entryNet, numberOf } from '../../belge/muavin/entry.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { figure } from '../../money/figure.ts';
import { bigIntToMinor, fromMinor, sumMinor } from '../../money/minor.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatInteger, formatNumber } from '../../text/display.ts';
import { foldChars, foldText } from '../../text/folding.ts';
import { partyKey } from '../../text/party-key.ts';
import { PAYMENT_WORDS } from '../../text/payment-words.ts';

/**
 * The order is also that of the result's lines, so matches are the first to be cut when there are
 * too many.
 */
export const RECONCILE_STATUSES = ['tutar_farki', 'yalniz_defter', 'yalniz_karsi', 'eslesti'] as const;
export type ReconcileStatus = (typeof RECONCILE_STATUSES)[number];
export const RECONCILE_STATUS_LABELS: Readonly<Record<ReconcileStatus, string>> = {
  tutar_farki: 'Tutar farklı',
  yalniz_defter: 'Yalnız defterde',
  yalniz_karsi: 'Yalnız karşı listede',
  eslesti: 'Eşleşti',
};

/** Two programs may round one invoice's VAT apart. */
const TOLERANCE_MINOR = 1n;
const MOST_LINES = 5000;

/**
 * "FTR-2026/015" and "ftr 2026 015" both become "ftr2026015". Leading zeros still count. A number
 * without a letter or digit becomes empty, which groupSide treats as no number.
 */
export const normalizeDocumentNo = (documentNo: string | null | undefined): string =>
  foldChars(documentNo ?? '').replace(/[^a-z0-9]/g, '');

const PAYMENT = new RegExp(String.raw`${PAYMENT_WORDS}|\b(?:dekont|virman|kasa|banka|kredi kart|mail order)`);

/** An invoice's own number beside its voucher's. Whoever pays it names it too, but has a document of his own. */
const documentNoOf = (entry: EngineEntry): string | null => {
  const documentNo = entry.documentNo?.trim() || null;
  const named = numberOf(entry);
  // A payment that mentions an invoice stays under its own document number. Filed under the
  // invoice's, it would be netted against it and the invoice would seem smaller or settled.
  return named === documentNo || PAYMENT.test(foldText(entry.description ?? '')) ? documentNo : named;
};

const abs = (minor: bigint) => (minor < 0n ? -minor : minor);

/** The first and the last day of an upload. */
interface LedgerDays {
  periodStart: string | null;
  periodEnd: string | null;
}

interface DocumentGroup {
  documentNo: string;
  /**
   * The net of all entries under the number, including those that also have a part in others.
   */
  netMinor: bigint;
  firstDate: string;
  counterparty: string | null;
  /** The parts of others than the first counterparty: each issuer numbers his own invoices. */
  others?: Map<string, DocumentGroup>;
}

const addTo = (group: DocumentGroup, { txDate }: EngineEntry, net: bigint) => {
  group.netMinor += net;
  if (txDate < group.firstDate) group.firstDate = txDate;
};

/** What each counterparty has of a number, by his name; nothing where one bears none. */
function partsOf(group: DocumentGroup): ReadonlyMap<string, DocumentGroup> | null {
  const { others = new Map<string, DocumentGroup>(), ...all } = group;
  // The first counterparty has no part of its own stored, so it gets what the others leave: of
  // 1500 in total with 500 in others, 1000 is its share. A group without others comes out as a
  // single part, which lets it be compared with a split one.
  const rest = sumMinor([...others.values()].map(({ netMinor }) => netMinor));
  const parts = new Map([
    [partyKey(group.counterparty), { ...all, netMinor: all.netMinor - rest }],
    ...others,
  ]);
  return parts.has('') ? null : parts;
}

/** Takes a number that several counterparties use apart, where both lists write their names alike. */
function separateIssuers(book: Map<string, DocumentGroup>, other: Map<string, DocumentGroup>): void {
  // The loop also reaches the parts it adds itself, but they have no others and are passed over.
  for (const [key, ofBook] of book) {
    const ofOther = other.get(key);
    // Splitting needs the number in both lists and several counterparties in at least one of them.
    if (!ofOther || !(ofBook.others || ofOther.others)) continue;
    const [own, listed] = [partsOf(ofBook), partsOf(ofOther)];
    if (!own || !listed) continue;
    const [fewer, more] = own.size < listed.size ? [own, listed] : [listed, own];
    // Each name in the shorter list must occur in the longer one. With A and B in the book and
    // only A in the other list the number is split, and B then stands in the book alone. If a name
    // is unknown to the longer list, the number stays whole, since splitting could turn a mere
    // difference in spelling into two unmatched documents.
    if (![...fewer.keys()].every((name) => more.has(name))) continue;
    for (const [groups, parts] of [
      [book, own],
      [other, listed],
    ] as const) {
      // The new keys contain a space, which a normalized number never does, so they can't collide
      // with another document.
      groups.delete(key);
      for (const [name, part] of parts) groups.set(`${key} ${name}`, part);
    }
  }
}

/** An empty entry stands for one that doesn't count. */
export function* groupSide(entries: Iterable<EngineEntry | null>) {
  const groups = new Map<string, DocumentGroup>();
  let [entryCount, withoutDocumentCount, without] = [0, 0, 0n];
  yield* forEachInSteps(entries, (entry) => {
    if (!entry) return;
    entryCount++;
    const documentNo = documentNoOf(entry);
    const key = normalizeDocumentNo(documentNo);
    if (!key) {
      withoutDocumentCount++;
      // Each entry adds its size, so debits and credits without a number don't cancel each other
      // out.
      without += abs(entryNet(entry));
      return;
    }
    const group = groups.get(key) ?? {
      documentNo: documentNo ?? key,
      netMinor: 0n,
      firstDate: entry.txDate,
      counterparty: null,
    };
    groups.set(key, group);
    const net = entryNet(entry);
    addTo(group, entry, net);
    const counterparty =
      entry.counterpartyName?.trim() || entry.counterpartyCode?.trim() || entry.accountName?.trim() || null;
    // The first entry that names a counterparty decides whose group it is; entries before it that
    // name none are counted as his.
    group.counterparty ??= counterparty;
    if (counterparty === group.counterparty) return;
    const name = partyKey(counterparty);
    // Names that differ only in spelling are the same counterparty and need no part of their own.
    if (name === partyKey(group.counterparty)) return;
    group.others ??= new Map();
    const part = group.others.get(name) ?? {
      documentNo: group.documentNo,
      netMinor: 0n,
      firstDate: entry.txDate,
      counterparty,
    };
    group.others.set(name, part);
    // The entry is already in the group's net, so it now counts in both; partsOf relies on that
    // when it subtracts.
    addTo(part, entry, net);
  });
  // The number of documents is taken before separateIssuers runs, so a number shared by two
  // counterparties counts once here even if it is split later.
  return {
    groups,
    summary: {
      entryCount,
      withoutDocumentCount,
      withoutDocumentMinor: bigIntToMinor(without),
      documentCount: groups.size,
    },
  };
}

/** How a list's sides stand to the book's: a counterparty's statement mirrors it, one's own list has the same. */
type Sides = 'same' | 'mirrored' | null;

/** Most documents tell; where they don't, or a list has no sides, only sizes are compared. */
function* sidesOf(
  book: ReadonlyMap<string, DocumentGroup>,
  other: ReadonlyMap<string, DocumentGroup>,
): Steps<Sides> {
  let [same, mirrored] = [0, 0];
  yield* forEachInSteps(book, ([key, { netMinor }]) => {
    const net = other.get(key)?.netMinor;
    // Skips documents that the other list lacks as well as those that net to zero, since neither
    // shows a side.
    if (!net || !netMinor) return;
    if (net > 0n === netMinor > 0n) same++;
    else mirrored++;
  });
  // A tie decides nothing, and that includes the case where no document could be compared.
  return same === mirrored ? null : same > mirrored ? 'same' : 'mirrored';
}

/** `amount` is what the status sums. */
function compareDocument(
  book: DocumentGroup | undefined,
  other: DocumentGroup | undefined,
  sides: Sides,
): { status: ReconcileStatus; amount: bigint; difference: bigint | null } {
  if (!book || !other)
    return {
      status: book ? 'yalniz_defter' : 'yalniz_karsi',
      amount: abs((book ?? other)?.netMinor ?? 0n),
      difference: null,
    };
  // A net of zero on the other side has no direction and is never opposite.
  const isOpposite = other.netMinor !== 0n && other.netMinor > 0n !== book.netMinor > 0n;
  // What one side credited and the other debited differs by both amounts.
  const contradicts = sides !== null && book.netMinor !== 0n && isOpposite !== (sides === 'mirrored');
  // Book 1000 and other 400 differ by 600 when the sides agree with the list's pattern, but by
  // 1000 + 400 = 1400 when they contradict it.
  const difference = abs(book.netMinor) - (contradicts ? -abs(other.netMinor) : abs(other.netMinor));
  // A difference of exactly one minor unit still matches. A match is summed with the book's
  // amount, so the tolerated difference stays out of the total.
  return abs(difference) > TOLERANCE_MINOR
    ? { status: 'tutar_farki', amount: difference, difference }
    : { status: 'eslesti', amount: abs(book.netMinor), difference };
}

const toLine = (
  status: ReconcileStatus,
  difference: bigint | null,
  book?: DocumentGroup,
  other?: DocumentGroup,
) => ({
  documentNo: (book ?? other)?.documentNo ?? '',
  status,
  bookMinor: book ? bigIntToMinor(book.netMinor) : null,
  otherMinor: other ? bigIntToMinor(other.netMinor) : null,
  differenceMinor: difference === null ? null : bigIntToMinor(difference),
  bookDate: book?.firstDate ?? null,
  otherDate: other?.firstDate ?? null,
  counterparty: book?.counterparty ?? other?.counterparty ?? null,
});

const emptyTally = (): { count: number; amount: bigint; lines: ReturnType<typeof toLine>[] } => ({
  count: 0,
  amount: 0n,
  lines: [],
});

interface ReconcileOptions {
  bookSource: SourceRef;
  otherSource: SourceRef;
  bookDays: LedgerDays;
  otherDays: LedgerDays;
  /** Both have debit and credit. */
  haveSides: boolean;
}

/** Documents that the other list may lack only because it tells of other days. */
function outsideNote(
  where: string,
  list: string,
  groups: Iterable<readonly [string, DocumentGroup]>,
  others: ReadonlyMap<string, DocumentGroup>,
  { periodStart: first, periodEnd: last }: LedgerDays,
): string[] {
  // Without both ends of the period nothing can be said about which days the list covers.
  if (!first || !last) return [];
  // The first and last day belong to the period. A document is judged by its earliest entry.
  const outside = [...groups].flatMap(([key, { firstDate, netMinor }]) =>
    !others.has(key) && (firstDate < first || firstDate > last) ? abs(netMinor) : [],
  );
  return outside.length
    ? [
        `${where} ${formatInteger(outside.length)} belge (toplam ${formatNumber(fromMinor(sumMinor(outside)))}) ${list} tarihlerinin (${formatDateTR(first)} – ${formatDateTR(last)}) dışındadır; liste o günleri içermiyorsa bunlar fark değildir.`,
      ]
    : [];
}

const SIDE_NOTES: Readonly<Record<NonNullable<Sides> | 'none', string>> = {
  same: 'Karşı listenin borcu ve alacağı defterdeki gibidir; yönü ters olan belge farktır.',
  mirrored:
    'Karşı tarafın ekstresinde borç ile alacak yer değiştirir; yönü defterdekiyle aynı olan belge farktır.',
  none: 'Tutarlar işaretsiz karşılaştırılır.',
};

/** Document by document; the differences are listed first. */
export function* reconcileByDocument(
  bookEntries: Iterable<EngineEntry | null>,
  otherEntries: Iterable<EngineEntry | null>,
  { bookSource, otherSource, bookDays, otherDays, haveSides }: ReconcileOptions,
) {
  const book = yield* groupSide(bookEntries);
  const other = yield* groupSide(otherEntries);
  separateIssuers(book.groups, other.groups);
  // Without debit and credit in both lists there is no pattern to look for, and null makes the
  // comparison use sizes only.
  const listSides = haveSides ? yield* sidesOf(book.groups, other.groups) : null;
  const tallies = {
    tutar_farki: emptyTally(),
    yalniz_defter: emptyTally(),
    yalniz_karsi: emptyTally(),
    eslesti: emptyTally(),
  };
  function tally(key: string): void {
    const sides = [book.groups.get(key), other.groups.get(key)] as const;
    const { status, amount, difference } = compareDocument(...sides, listSides);
    // Differences keep their sign in this sum: one of 300 and one of -200 add up to 100.
    tallies[status].amount += amount;
    // The count goes on rising after the cap is reached; only the lines stop.
    if (tallies[status].count++ < MOST_LINES)
      tallies[status].lines.push(toLine(status, difference, ...sides));
  }
  yield* forEachInSteps(book.groups.keys(), tally);
  // Documents in both lists were tallied in the pass before, so this one adds only those that the
  // book lacks.
  yield* forEachInSteps(other.groups.keys(), (key) => book.groups.has(key) || tally(key));

  // Each status holds up to 5000 lines and the joined list is cut to 5000 again: 3000 differences
  // and 4000 documents only in the book leave room for just 2000 of the latter.
  const lines = RECONCILE_STATUSES.flatMap((status) => tallies[status].lines).slice(0, MOST_LINES);
  const sources = [bookSource, otherSource];
  const countOf = (status: ReconcileStatus) => figure(tallies[status].count, sources, { unit: 'adet' });
  const amountOf = (status: ReconcileStatus) =>
    figure(fromMinor(tallies[status].amount), sources, { unit: 'para' });
  const unnumbered = Object.entries({ Defterde: book, 'Karşı listede': other }).flatMap(
    ([where, { summary }]) =>
      summary.withoutDocumentCount
        ? `${where} belge numarası olmayan ${formatInteger(summary.withoutDocumentCount)} hareket karşılaştırılamadı.`
        : [],
  );
  // The hidden lines are the sum of all counts less the lines shown, so 7000 documents with 5000
  // lines give 2000.
  return {
    lines,
    hiddenLineCount: RECONCILE_STATUSES.reduce((sum, status) => sum + tallies[status].count, -lines.length),
    matched: countOf('eslesti'),
    amountDifference: countOf('tutar_farki'),
    onlyBook: countOf('yalniz_defter'),
    onlyOther: countOf('yalniz_karsi'),
    matchedAmount: amountOf('eslesti'),
    differenceAmount: amountOf('tutar_farki'),
    onlyBookAmount: amountOf('yalniz_defter'),
    onlyOtherAmount: amountOf('yalniz_karsi'),
    book: book.summary,
    other: other.summary,
    toleranceMinor: Number(TOLERANCE_MINOR),
    notes: [
      `Belge numaralarında harf büyüklüğü, boşluk ve noktalama sayılmaz. ${SIDE_NOTES[listSides ?? 'none']} Fark, defter eksi karşı listedir.`,
      ...outsideNote('Yalnız defterde görünen', 'karşı listenin', book.groups, other.groups, otherDays),
      ...outsideNote('Yalnız karşı listede görünen', 'defterin', other.groups, book.groups, bookDays),
      ...unnumbered,
    ],
  };
}
