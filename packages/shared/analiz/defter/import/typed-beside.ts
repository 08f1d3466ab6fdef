// A list may have what was typed by hand as a part of something else: in a month's invoice, a till's report, a gross wage.
// Nothing in either proves it, so its user is told once what counts beside the list.
import { monthOf } from '../../../dates/months.ts';
import { sumMinor } from '../../../money/minor.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import { sharesWord, tellingWords } from '../../../text/party-key.ts';
import { type BookEntrySource, SALES_KINDS } from '../entries.ts';
import { keptOf, numberOf, type RecordedDocument } from './duplicates.ts';

const MOST_NAMED = 5;

const groupOf = ({ kind, entryDate }: RecordedDocument): string =>
  `${SALES_KINDS.includes(kind)} ${monthOf(entryDate)}`;
const paidOf = ({ amountMinor, vatMinor }: RecordedDocument): number => amountMinor + vatMinor;

/** Who is named beside other names, and who has a number beside other numbers, isn't among them. */
function isProvenApart(typed: RecordedDocument, listed: readonly RecordedDocument[]): boolean {
  const number = numberOf(typed);
  if (number && listed.every(numberOf)) return !listed.some((row) => numberOf(row) === number);
  const party = typed.counterparty ?? '';
  return (
    tellingWords(party).length > 0 &&
    listed.every(
      ({ counterparty, description }) =>
        tellingWords(counterparty ?? '').length > 0 &&
        !sharesWord(party, `${counterparty} ${description}`) &&
        !sharesWord(counterparty ?? '', `${party} ${typed.description}`),
    )
  );
}

/** The typed entries that rows of a list may have in them. */
export function typedBeside<Entry extends RecordedDocument>(
  typed: readonly Entry[],
  listed: readonly RecordedDocument[],
): Entry[] {
  const byGroup = Map.groupBy(listed, groupOf);
  return typed.filter((entry) => {
    const own = byGroup.get(groupOf(entry)) ?? [];
    const sum = own.reduce((total, row) => total + paidOf(row), 0);
    return (
      entry.kind !== 'kkeg' &&
      !normalizeImportText(entry.description).includes('amortisman') &&
      entry.amountMinor <= sum &&
      !isProvenApart(entry, own)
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
