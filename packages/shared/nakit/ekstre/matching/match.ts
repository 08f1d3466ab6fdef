import { compareKeys } from '../../../dates/compare-keys.ts';
import { isTaxCollector, isTaxPayment, paysAnyTax, taxesPaidBy } from '../../../parametre/payment-title.ts';
import { taxesNamedIn } from '../../../parametre/tax-deadline.ts';
import { foldText } from '../../../text/folding.ts';
import { namesWages } from '../../daily/wages/wage-names.ts';
import { NAMES_PAPER } from '../../records/cheques.ts';
import { isDiscountOf } from '../discount.ts';
import {
  MANUAL_MATCH_WINDOW_DAYS,
  MAX_MANUAL_CANDIDATES,
  ROUND_MINOR,
  STATEMENT_MATCH_TOLERANCE_DAYS,
} from '../limits.ts';
import { isBetweenAccounts, isExchange } from '../own-transfers.ts';
import type { ParsedMovement } from '../reading/parsed.ts';
import { directionOf, SIMILARITY_BANDS, type SimilarityBand } from '../vocabulary.ts';
import { isCustomersPaper, type ReconcileCandidate } from './candidates.ts';
import { dayGaps } from './day-gaps.ts';
import { nameParts, partiesNamed } from './named-party.ts';
import { descriptionSimilarity, keywordsOf, monthsIn, numbersIn, similarityBand } from './similarity.ts';

export type Movement = Omit<ParsedMovement, 'balanceAfterMinor'>;

export interface LineMatch {
  rowNo: number;
  status: 'otomatik' | 'eslesmedi';
  candidateKey: string | null;
  gapDays: number | null;
  similarity: number | null;
  band: SimilarityBand | null;
  /** Several records fit equally well. */
  ambiguous: boolean;
  note: string;
}

const textOf = ({ description, counterparty }: Movement) => `${description} ${counterparty ?? ''}`.trim();
const wordsOf = (movement: Movement) => keywordsOf(textOf(movement));

const signedAmount = ({ direction, amountMinor }: ReconcileCandidate) =>
  direction === 'cikis' ? -amountMinor : amountMinor;

/** The amounts that settle it to the kuruş: a tax is paid with the stamp duty of its return. */
const amountsOf = (record: ReconcileCandidate): number[] => {
  const own = signedAmount(record);
  const { dutiesMinor = [], askedMinor = [] } = record;
  return [own, ...dutiesMinor.map((duty) => own - duty), ...askedMinor.map((minor) => -minor)];
};

/** Whether a movement is just the record's amount, or says that it pays the tax with whose duty it is. */
function isItsAmount(record: ReconcileCandidate, movement: Movement): boolean {
  return (
    movement.amountMinor === signedAmount(record) ||
    paysAnyTax(textOf(movement)) ||
    namesTaxOf(record, movement)
  );
}

/** Whether a movement says that it pays a record's tax. */
function namesTaxOf({ title }: ReconcileCandidate, movement: Movement): boolean {
  const own = taxesNamedIn(title);
  return [...(taxesPaidBy(textOf(movement)) ?? [])].some((tax) => own.has(tax));
}

/** Whether a movement pays a record's tax, of whichever day: no bill with VAT, and no other month's tax of the same amount. */
function paysTaxOf(record: ReconcileCandidate, movement: Movement): boolean {
  const [own, named] = [monthsIn(record.text), monthsPaid(movement)];
  return (
    namesTaxOf(record, movement) &&
    isTaxPayment({ title: record.title, counterparty: record.party ?? null }) &&
    (!own.length || !named.length || own.some((month) => named.includes(month)))
  );
}

/** Banks write a tax's month as "01.09.2025-30.09.2025" or "202509", too. */
const monthsPaid = ({ description }: Movement): number[] =>
  monthsIn(
    description
      .replace(/\b01([./])(\d\d)\1(20\d\d) ?[-–] ?\d\d\1\2\1\3\b/g, '$2/$3')
      .replace(/\b(20\d\d)(0[1-9]|1[0-2])\b/g, '$2/$1'),
  );

/** How alike a movement's words are to a record's: not at all when they name another party in its place. */
function likenessIn(candidates: readonly ReconcileCandidate[], parties: readonly string[] = []) {
  const known = [...parties, ...candidates.flatMap(({ party }) => party ?? [])];
  const namesOtherThan = partiesNamed(known);
  const { holdsWhole, namesakesIn } = nameParts(known);
  const likenessOf = (
    words: ReadonlySet<string>,
    { party }: ReconcileCandidate,
    own: ReadonlySet<string>,
  ): number => (namesOtherThan(words, party) ? 0 : descriptionSimilarity(words, own));
  return {
    namesOtherThan,
    namesakesIn,
    likenessOf,
    /** Whether a movement's words mean the record: by most of its words, or by its party's whole name. */
    isMeant: (words: ReadonlySet<string>, record: ReconcileCandidate, own: ReadonlySet<string>): boolean =>
      similarityBand(likenessOf(words, record, own)) === 'guclu' || holdsWhole(words, record.party),
  };
}

/** Tells how many days lie between a record and a day: what is due on a weekend is paid before or after it. */
function recordGaps() {
  const gap = dayGaps();
  return ({ dueDate, payDay }: ReconcileCandidate, day: string) =>
    dueDate ? Math.min(gap(dueDate, day), gap(payDay ?? dueDate, day)) : Number.POSITIVE_INFINITY;
}

const REPEATED =
  'Bu hareket aynı hesabın başka bir ekstresinde de var ve orada işlendi; yeniden eşleştirilmedi.';

const OWN_MONEY =
  'Açıklamada şirketten başkası geçmiyor; hesaplar arası aktarım ya da döviz alım satımı olabilir. Bir kayda aitse elle seçin.';

const ANOTHERS_MONEY =
  'Tutarı ve vadesi uyan kayıt başkasının; hareketin açıklamasında onun adı geçmiyor. Yine de o kayda aitse elle seçin.';

const isOfLoan = ({ kind }: ReconcileCandidate) => kind === 'taksit' || kind === 'urun';

/** Those of the records whose due date is nearest to the day, within the tolerance; of an item and its promise the item. */
function nearestDue<Entry extends { record: ReconcileCandidate }>(
  pool: Iterable<Entry>,
  gapTo: (entry: Entry) => number,
  toleranceDays: number,
) {
  let nearest: Entry[] = [];
  let gapDays = toleranceDays;
  for (const entry of pool) {
    const gap = gapTo(entry);
    if (gap < gapDays) [nearest, gapDays] = [[entry], gap];
    else if (gap === gapDays) nearest.push(entry);
  }
  const keys = new Set(nearest.map(({ record }) => record.key));
  return { nearest: nearest.filter(({ record }) => !keys.has(record.promisedItem ?? '')), gapDays };
}

/**
 * Pairs each movement with the record of exactly its amount that is due nearest, then with the most alike. It never
 * guesses: a tie is left to the user. Movements that name a record choose first, then the earlier ones; those that another
 * statement holds too choose nothing.
 */
export function matchLines(
  movements: readonly Movement[],
  candidates: readonly ReconcileCandidate[],
  {
    toleranceDays = STATEMENT_MATCH_TOLERANCE_DAYS.value,
    lateDays = 0,
    repeated,
    namesOnlyOwner,
    namesAnother,
    parties,
  }: {
    toleranceDays?: number;
    /** So late a payment may be that names whom or what it is for, and one of a tax as early, once every other has its record. */
    lateDays?: number;
    repeated?: ReadonlySet<Movement>;
    /** Whether a text names the company itself and nobody else. */
    namesOnlyOwner?: (text: string) => boolean;
    /** Whether a movement names somebody else: it settles no record of whom it doesn't name. */
    namesAnother?: (movement: Movement) => boolean;
    /** The customers whom the company knows, beside those of the records. */
    parties?: readonly string[];
  } = {},
): LineMatch[] {
  const gapOf = recordGaps();
  const { namesOtherThan, namesakesIn, likenessOf, isMeant } = likenessIn(candidates, parties);
  const entries = candidates.map((record) => ({ record, key: record.key, words: keywordsOf(record.text) }));
  const pools = new Map(
    Array.from(
      Map.groupBy(
        entries.flatMap((entry) => amountsOf(entry.record).map((amount) => ({ amount, entry }))),
        ({ amount }) => amount,
      ),
      ([amount, group]) => [amount, new Set(group.map(({ entry }) => entry))],
    ),
  );
  const take = (entry: (typeof entries)[number]) => {
    const { key, promisedItem } = entry.record;
    for (const amount of amountsOf(entry.record))
      for (const other of pools.get(amount) ?? [])
        if (other === entry || other.record.promisedItem === key || other.key === promisedItem)
          pools.get(amount)?.delete(other);
  };
  /** Whether a movement names the number of another record of its amount, settled by now or not, and none of this one's. */
  const numbersOf = new Map(candidates.map((record) => [record, numbersIn(record.text)]));
  const numbersOfAmount = new Map(
    Array.from(Map.groupBy(candidates, signedAmount), ([amount, group]) => [
      amount,
      new Set(group.flatMap((record) => numbersOf.get(record) ?? [])),
    ]),
  );
  const isOfOtherNumber = (record: ReconcileCandidate, { description, amountMinor }: Movement): boolean => {
    const named = numbersIn(description).filter((number) => numbersOfAmount.get(amountMinor)?.has(number));
    return named.length > 0 && !numbersOf.get(record)?.some((number) => named.includes(number));
  };
  /** An invoice that tells of no month is known by the one in which it is due. */
  const monthsOf = new Map(
    candidates.map((record) => {
      const months = monthsIn(record.text);
      return [record, months.length ? months : [Number(record.dueDate.slice(5, 7))]];
    }),
  );
  const ofSameDebtor = Map.groupBy(candidates, (record) => `${signedAmount(record)} ${record.party ?? ''}`);
  /** Whether a movement names the month of another record of its amount and party, and not this one's. */
  const isOfOtherMonth = (record: ReconcileCandidate, movement: Movement): boolean => {
    const named = monthsPaid(movement);
    const isNamed = (one: ReconcileCandidate) => monthsOf.get(one)?.some((month) => named.includes(month));
    return (
      named.length > 0 &&
      !isNamed(record) &&
      Boolean(ofSameDebtor.get(`${signedAmount(record)} ${record.party ?? ''}`)?.some(isNamed))
    );
  };
  /** Whether a transfer names another party than that of a cheque or note. */
  const isNoPaper = ({ paperOf }: ReconcileCandidate, movement: Movement): boolean =>
    namesOtherThan(wordsOf(movement), paperOf) && !NAMES_PAPER.test(foldText(textOf(movement)));
  const isOfOther = (record: ReconcileCandidate, movement: Movement): boolean =>
    isOfOtherNumber(record, movement) || isOfOtherMonth(record, movement) || isNoPaper(record, movement);
  const debtorsOf = new Map(
    Array.from(Map.groupBy(candidates, signedAmount), ([amount, group]) => [
      amount,
      new Set(group.map(({ party }) => party)).size,
    ]),
  );
  /** Whose record a movement's names rule out: an amount that nobody else owes tells enough by itself. */
  const namesakesOf = (movement: Movement) => {
    const { amountMinor } = movement;
    const isShared = amountMinor % ROUND_MINOR.value === 0 || (debtorsOf.get(amountMinor) ?? 0) > 1;
    const isNamesake = isShared ? namesakesIn(textOf(movement)) : () => false;
    // "Geçici vergi" is no other's name than that of the tax office.
    return (record: ReconcileCandidate) =>
      isNamesake(record.party) && !(isTaxCollector(record.party ?? '') && namesTaxOf(record, movement));
  };
  const notFound = `Tutarı birebir tutan ve vadesi ± ${toleranceDays} gün içinde olan açık kayıt bulunamadı.`;

  type Entry = { record: ReconcileCandidate; words: ReadonlySet<string> };
  /** The movements, by their places, that name a record which they may settle in time. */
  const payersOf = new Map<Entry, number[]>();
  for (const [place, movement] of movements.entries()) {
    const pool = repeated?.has(movement) ? undefined : pools.get(movement.amountMinor);
    const words = pool ? wordsOf(movement) : new Set<string>();
    for (const entry of pool ?? [])
      if (
        gapOf(entry.record, movement.txDate) <= toleranceDays &&
        isItsAmount(entry.record, movement) &&
        isMeant(words, entry.record, entry.words)
      )
        payersOf.set(entry, [...(payersOf.get(entry) ?? []), place]);
  }
  const naming = new Set([...payersOf.values()].flat());
  const paired = new Set<number>();
  const isAnothers = (entry: Entry, place: number) => {
    const payers = payersOf.get(entry) ?? [];
    return !payers.includes(place) && payers.some((payer) => !paired.has(payer));
  };

  const pair = (movement: Movement, place: number): LineMatch => {
    const { rowNo, txDate, amountMinor } = movement;
    const unmatched: LineMatch = {
      rowNo,
      status: 'eslesmedi',
      candidateKey: null,
      gapDays: null,
      similarity: null,
      band: null,
      ambiguous: false,
      note: notFound,
    };
    if (repeated?.has(movement)) return { ...unmatched, note: REPEATED };
    const pool = Array.from(pools.get(amountMinor) ?? []).filter(({ record }) =>
      isItsAmount(record, movement),
    );
    if (!pool.length) return unmatched;
    // What is left of a debt may be as much as was paid of it: the movement is the payment that is recorded already.
    const paid = new Set(
      Array.from(pool, ({ record }) =>
        record.paidFor && gapOf(record, txDate) <= toleranceDays ? record.paidFor : '',
      ),
    );
    const text = textOf(movement);
    const isOwn = namesOnlyOwner?.(text);
    // Exchanged money is what was planned as such, whatever currency or sale another record names.
    const isExchanged = isOwn && isExchange(text);
    const words = wordsOf(movement);
    const likenessTo = (entry: Entry) =>
      isExchanged && !isExchange(entry.record.text) ? 0 : likenessOf(words, entry.record, entry.words);
    const own = pool.filter((entry) => likenessTo(entry) > 0 && isMeant(words, entry.record, entry.words));
    const paysInTime = own.some(({ record }) => gapOf(record, txDate) <= toleranceDays);
    const paysLate =
      !paysInTime && own.some(({ record }) => record.dueDate < txDate && gapOf(record, txDate) <= lateDays);
    // Whoever pays his own debt doesn't pay what another owes, though that is due on a nearer day.
    const isLeftToOther = (entry: Entry) =>
      likenessTo(entry) === 0 && (paysLate || (paysInTime && entry.words.size > 0));
    // A loan is repaid in the company's own name, but not with what went to another of its accounts.
    const mayRepay = !isExchanged && !isBetweenAccounts(text);
    // What a bank takes of a loan pays no supplier who is owed as much.
    const isPrincipal = /\banapara/.test(foldText(text));
    const isStrangers = namesAnother?.(movement);
    const isNamesakes = namesakesOf(movement);
    const isOfNamed = (entry: Entry) =>
      !namesOtherThan(words, entry.record.party) &&
      !isNamesakes(entry.record) &&
      (!isStrangers || !entry.record.party || !entry.words.size || likenessTo(entry) > 0);
    const fitting = pool.filter(
      (entry) =>
        gapOf(entry.record, txDate) <= toleranceDays &&
        !paid.has(entry.record.id) &&
        !isAnothers(entry, place) &&
        !isOfOther(entry.record, movement) &&
        !(isPrincipal && !isOfLoan(entry.record) && likenessTo(entry) === 0) &&
        (!isOwn || (mayRepay && isOfLoan(entry.record)) || likenessTo(entry) > 0) &&
        !isLeftToOther(entry),
    );
    const { nearest, gapDays } = nearestDue(
      fitting.filter(isOfNamed),
      ({ record }) => gapOf(record, txDate),
      toleranceDays,
    );
    const bySimilarity = Map.groupBy(nearest, likenessTo);
    const similarity = Math.max(0, ...bySimilarity.keys());
    const [pick, ...rivals] = bySimilarity.get(similarity) ?? [];
    if (!pick && isOwn) return { ...unmatched, note: OWN_MONEY };
    if (!pick) return fitting.length ? { ...unmatched, note: ANOTHERS_MONEY } : unmatched;

    const found = { ...unmatched, gapDays, similarity, band: similarityBand(similarity) };
    if (rivals.length)
      return {
        ...found,
        ambiguous: true,
        note: `Tutarı, vadesi ve açıklaması aynı derecede uyan ${rivals.length + 1} açık kayıt var; yanlış kaydı ödenmiş saymamak için elle seçin.`,
      };
    take(pick);
    paired.add(place);
    return matched(found, pick, movement, gapDays);
  };
  // Many banks list the newest first.
  const byDay = [...movements.entries()].sort(([, a], [, b]) => compareKeys(a.txDate, b.txDate));
  const inTime: LineMatch[] = [];
  for (const [place, movement] of byDay) if (naming.has(place)) inTime[place] = pair(movement, place);
  for (const [place, movement] of byDay) inTime[place] ??= pair(movement, place);
  return inTime.map((match, index) => {
    const movement = movements[index];
    const pool = movement && pools.get(movement.amountMinor);
    if (!pool || ![notFound, ANOTHERS_MONEY].includes(match.note)) return match;
    const [words, isNamesakes] = [wordsOf(movement), namesakesOf(movement)];
    const named = Array.from(pool, (entry) => ({
      entry,
      record: entry.record,
      similarity: likenessOf(words, entry.record, entry.words),
    })).filter(
      ({ entry: { record, words: own }, similarity }) =>
        isItsAmount(record, movement) &&
        // Many pay a tax on the day of its slip, and banks call it otherwise than the calendar.
        (paysTaxOf(record, movement) ||
          (record.dueDate < movement.txDate && similarity > 0 && isMeant(words, record, own))) &&
        !isNamesakes(record) &&
        !isOfOther(record, movement),
    );
    const { nearest, gapDays } = nearestDue(named, ({ record }) => gapOf(record, movement.txDate), lateDays);
    const [pick, rival] = nearest;
    if (!pick || rival) return match;
    take(pick.entry);
    const { similarity } = pick;
    const found = { ...match, similarity, band: similarityBand(similarity) };
    return matched(found, pick.entry, movement, gapDays);
  });
}

const matched = (
  line: LineMatch,
  { key: candidateKey, record }: { key: string; record: ReconcileCandidate },
  { amountMinor }: Movement,
  gapDays: number,
): LineMatch => ({
  ...line,
  gapDays,
  status: 'otomatik',
  candidateKey,
  note: `Tutar${amountMinor === signedAmount(record) ? '' : ' beyannamenin damga vergisiyle birlikte'} birebir tuttu; vade farkı ${gapDays} gün.`,
});

/** What a user may choose for a movement, the likeliest first. */
export function rankCandidates(
  movement: Movement,
  candidates: readonly ReconcileCandidate[],
  { limit = MAX_MANUAL_CANDIDATES.value }: { limit?: number } = {},
) {
  const [gapOf, words] = [recordGaps(), wordsOf(movement)];
  const { likenessOf, isMeant } = likenessIn(candidates);
  const months = monthsPaid(movement);
  const paysWages = namesWages(movement.description);
  return candidates
    .filter(({ direction }) => direction === directionOf(movement.amountMinor))
    .map((candidate) => {
      const own = keywordsOf(candidate.text);
      const similarity = likenessOf(words, candidate, own);
      const amountDifferenceMinor = Math.abs(signedAmount(candidate) - movement.amountMinor);
      return {
        ...candidate,
        similarity,
        band: isMeant(words, candidate, own) ? 'guclu' : similarityBand(similarity),
        amountDifferenceMinor,
        amountEqual: amountDifferenceMinor === 0,
        isNamedPurpose:
          namesTaxOf(candidate, movement) || (paysWages && namesWages(candidate.title, candidate.party)),
        isOfNamedMonth: monthsIn(candidate.text).some((month) => months.includes(month)),
        gapDays: candidate.anyDay ? 0 : gapOf(candidate, movement.txDate),
      };
    })
    .filter(
      ({ amountEqual, gapDays, kind, dueDate, amountMinor, band }) =>
        amountEqual ||
        gapDays <= MANUAL_MATCH_WINDOW_DAYS.value ||
        // Who is months late often pays in parts.
        (band === 'guclu' && dueDate < movement.txDate) ||
        // A part of a loan or a letter of credit is often repaid months before the rest is due.
        (kind === 'urun' && movement.txDate < dueDate) ||
        (isCustomersPaper({ kind }) &&
          movement.txDate < dueDate &&
          isDiscountOf(movement.amountMinor, amountMinor)),
    )
    .sort(
      (a, b) =>
        Number(b.amountEqual) - Number(a.amountEqual) ||
        Number(b.isNamedPurpose) - Number(a.isNamedPurpose) ||
        SIMILARITY_BANDS.indexOf(b.band) - SIMILARITY_BANDS.indexOf(a.band) ||
        Number(b.isOfNamedMonth) - Number(a.isOfNamedMonth) ||
        a.gapDays - b.gapDays ||
        a.amountDifferenceMinor - b.amountDifferenceMinor ||
        compareKeys(a.key, b.key),
    )
    .slice(0, limit);
}
