// A list may have what was typed by hand as a part of something else: in a month's invoice, a till's report, a gross wage.
// Its user is told once. Wages, premiums and rents that are typed beside a list of invoices are in none of them.
import { monthOf } from '../../../dates/months.ts';
import { sumMinor } from '../../../money/minor.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import { sharesWord, tellingWords } from '../../../text/party-key.ts';
import { type BookEntrySource, SALES_KINDS } from '../entries.ts';
import { keptOf, numberOf, type RecordedDocument } from './duplicates.ts';
import { isCommonSum, isTakings, thingOf } from './typed-entries.ts';

const MOST_NAMED = 5;

const groupOf = ({ kind, entryDate }: RecordedDocument): string =>
  `${SALES_KINDS.includes(kind)} ${monthOf(entryDate)}`;
const paidOf = ({ amountMinor, vatMinor }: RecordedDocument): number => amountMinor + vatMinor;
const textOf = ({ description }: RecordedDocument): string => normalizeImportText(description);

/** Who is named beside another name, and who has a number beside another one, isn't in it. */
function isProvenApart(typed: RecordedDocument, row: RecordedDocument): boolean {
  const [number, other] = [numberOf(typed), numberOf(row)];
  if (number && other) return number !== other;
  const [party, named] = [typed.counterparty ?? '', row.counterparty ?? ''];
  return (
    tellingWords(party).length > 0 &&
    tellingWords(named).length > 0 &&
    !sharesWord(party, `${named} ${row.description}`) &&
    !sharesWord(named, `${party} ${typed.description}`)
  );
}

const OF_TILL = /\b(?:pos|kart\w*|satis\w*)\b/;
/** What a till took on one day of the month only is the whole month's. */
function isInTakings(typed: RecordedDocument, listed: readonly RecordedDocument[]): boolean {
  const takings = listed.filter(isTakings);
  return (
    (isTakings(typed) || OF_TILL.test(textOf(typed))) &&
    new Set(takings.map(({ entryDate }) => entryDate)).size === 1 &&
    takings.every((row) => row.entryDate >= typed.entryDate && !isProvenApart(typed, row)) &&
    paidOf(typed) <= sumMinor(takings.map(paidOf))
  );
}

const OF_WAGE = /\b(?:ucret|maas|sgk|ssk|muhtasar|muhsgk)/;
const BESIDE_GROSS = /\b(?:isveren|stajyer|kira)/;
/** A gross wage has its net, the worker's premium and the tax in it. */
const isInGross = (typed: RecordedDocument, listed: readonly RecordedDocument[]): boolean =>
  OF_WAGE.test(textOf(typed)) &&
  !BESIDE_GROSS.test(textOf(typed)) &&
  listed.some(
    (row) =>
      /\bbrut\b/.test(textOf(row)) &&
      OF_WAGE.test(textOf(row)) &&
      paidOf(typed) < paidOf(row) &&
      !isProvenApart(typed, row),
  );

/** The typed entries that rows of a list have in a sum, as far as the sum or its name tells. */
export function typedBeside<Entry extends RecordedDocument>(
  typed: readonly Entry[],
  listed: readonly RecordedDocument[],
): Entry[] {
  const byGroup = Map.groupBy(listed, groupOf);
  // Bread that was typed each week is in the baker's invoice of as much.
  const ofInvoices = new Set(
    [...Map.groupBy(typed, (entry) => `${groupOf(entry)} ${thingOf(entry)}`).values()]
      .filter((parts) => {
        const amountMinor = Number(sumMinor(parts.map(paidOf)));
        const own = parts.flatMap((part) => byGroup.get(groupOf(part)) ?? []);
        return (
          parts.length > 1 &&
          !isCommonSum({ amountMinor }) &&
          own.some(
            (row) =>
              [row.amountMinor, paidOf(row)].includes(amountMinor) &&
              parts.every((part) => !isProvenApart(part, row)),
          )
        );
      })
      .flat(),
  );
  return typed.filter((entry) => {
    const own = byGroup.get(groupOf(entry)) ?? [];
    return (
      ofInvoices.has(entry) ||
      (SALES_KINDS.includes(entry.kind) ? isInTakings(entry, own) : isInGross(entry, own))
    );
  });
}

/** Those that came after the lists of their month, which could not tell of them. */
export function typedSinceLists<
  Entry extends RecordedDocument & { source: BookEntrySource; createdAt: string },
>(inBook: readonly Entry[]): Entry[] {
  const listed = inBook.filter(({ source }) => source !== 'elle');
  const byGroup = Map.groupBy(listed, groupOf);
  const isSince = (entry: Entry) =>
    (byGroup.get(groupOf(entry)) ?? []).every(({ createdAt }) => createdAt <= entry.createdAt);
  return typedBeside(
    inBook.filter((entry) => entry.source === 'elle' && isSince(entry)),
    listed,
  );
}

export function besideNote(beside: readonly RecordedDocument[]): string[] {
  if (!beside.length) return [];
  const names = beside
    .slice(0, MOST_NAMED)
    .map(
      ({ entryDate, description, amountMinor }) =>
        `${formatDateTR(entryDate)} ${description} (${formatMoneyMinor(amountMinor)})`,
    );
  return [
    `Elle girilen ${formatInteger(beside.length)} kayıt listedekilere ek olarak sayılıyor (toplam ${formatMoneyMinor(sumMinor(beside.map(({ amountMinor }) => amountMinor)))}): ${names.join(', ')}${beside.length > MOST_NAMED ? ', …' : ''}. Listede başka adla, ödemesiyle ya da bir toplamın (aylık fatura, Z raporu, brüt ücret) içinde de varsa iki kez sayılır: öyleyse elle girileni Kayıtlar sekmesinde iptal edin.${beside.some(keptOf) ? ' Stopajı ya da tevkifatı yalnız elle girilende olanın listeden gelenini iptal edin.' : ''}`,
  ];
}
