// One sale or purchase that two lists tell, whichever of them comes first: as its document, and as the money that came or went
// for it, or its order.
import { addDays } from '../../../dates/iso-date.ts';
import { monthOf } from '../../../dates/months.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { isPartyAbroad } from '../../../sirket/companies/abroad.ts';
import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import { firmWords, mayBeSameParty, sameParty } from '../../../text/party-key.ts';
import { type BookDocumentType, SALES_KINDS } from '../entries.ts';
import { FILLER } from '../ordinary-words.ts';
import { numberOf, type RecordedDocument } from './duplicates.ts';
import { namesOfSome } from './parse-rows.ts';
import { isWithoutInvoice } from './row-meaning.ts';
import { areRowsNumbered, EARNED_UNTAXED, isGranted } from './unclear-entries.ts';

/** An entry of a list, whether the book has it or not yet. */
export interface ListedEntry extends RecordedDocument {
  documentNo: string | null;
  counterparty: string | null;
  documentType: BookDocumentType;
  vatWithheldMinor: number;
  withholdingMinor: number;
}

const TELLS_MONEY: readonly BookDocumentType[] = ['banka_dekontu', 'diger'];
const PAID_WITHIN_DAYS = 45;
/** Round amounts easily are those of something else. */
const ROUND_MINOR = 100_00;
/** "Buğday parası", "kalan", "2. taksit", "havale": a part of what a document has whole. */
const FOR_A_PART =
  /\b(?:parasi|kalan|kapora|pesinat|avans|taksit|ara odeme|ode(?:me|ndi|nen)\w*|havale\w*|eft|fast|tahsil\w*)\b/;
const RENT = /\bkira/;

const isSales = ({ kind }: RecordedDocument): boolean => SALES_KINDS.includes(kind);
const listOf = ({ sourceRef }: RecordedDocument): string => sourceRef?.split(', satır ')[0] ?? '';
const textOf = ({ counterparty, description }: ListedEntry): string =>
  normalizeImportText(`${counterparty ?? ''} ${description}`);
const sumOf = (entries: readonly RecordedDocument[]): number =>
  entries.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);

interface Told<Entry> {
  /** What has VAT, a document's number or its name. */
  papers: Entry[];
  /** What has none of these. */
  money: Entry[];
}

/** Whether the numbers of a list are those of its own rows: one with VAT, or with nothing but "F1" and "F2", has invoices. */
const hasNumberedRows = (list: readonly ListedEntry[]): boolean =>
  areRowsNumbered(list) &&
  !list.some(({ vatMinor }) => vatMinor) &&
  (new Set(list.map(isSales)).size > 1 || !list.every(({ documentNo }) => /^\p{L}/u.test(documentNo ?? '')));

/** Parts the entries of lists into documents and money. */
function partedBy<Entry extends ListedEntry>(entries: readonly Entry[]): Told<Entry> {
  const told: Told<Entry> = { papers: [], money: [] };
  for (const list of Map.groupBy(entries, listOf).values()) {
    const areNumbered = hasNumberedRows(list);
    for (const entry of list) {
      if (entry.amountMinor <= 0 || entry.kind === 'kkeg') continue;
      const isMoney =
        !entry.vatMinor &&
        !entry.withholdingMinor &&
        TELLS_MONEY.includes(entry.documentType) &&
        (entry.documentType === 'banka_dekontu' || areNumbered || !numberOf(entry));
      told[isMoney ? 'money' : 'papers'].push(entry);
    }
  }
  return told;
}

interface Document {
  entryDate: string;
  /** An order or an advance stands in the document's own month, a payment may come later. */
  from: string;
  to: string;
  counterparty: string | null;
  words: readonly string[];
  isSales: boolean;
  /** With its VAT, also without what the payer keeps for the tax office. */
  owedMinor: readonly number[];
}

/** An invoice has an entry for each of its rates. */
const documentsOf = (papers: readonly ListedEntry[]): Document[] =>
  [
    ...Map.groupBy(papers, (paper) =>
      [paper.entryDate, isSales(paper), paper.counterparty, paper.documentNo ?? paper.description].join(' '),
    ).values(),
  ].flatMap((rates) => {
    const [first] = rates;
    const whole = sumOf(rates);
    const kept = rates.reduce((sum, rate) => sum + rate.vatWithheldMinor + rate.withholdingMinor, 0);
    return first
      ? {
          entryDate: first.entryDate,
          from: `${monthOf(first.entryDate)}-01`,
          to: addDays(first.entryDate, PAID_WITHIN_DAYS),
          counterparty: first.counterparty,
          words: normalizeImportText(first.description).split(' '),
          isSales: isSales(first),
          owedMinor: kept ? [whole, whole - kept] : [whole],
        }
      : [];
  });

const isInTime = (day: string, { from, to }: Document): boolean => day >= from && day <= to;

/** The money that documents tell, too: by its party and their amount, all at once or in parts, or by day and amount. */
function toldByPapers<Entry extends ListedEntry>(
  money: readonly Entry[],
  papers: readonly ListedEntry[],
): Set<Entry> {
  const told = new Set<Entry>();
  const documents = documentsOf(papers);
  if (!documents.length || !money.length) return told;
  const byAmount = Map.groupBy(
    documents.flatMap((document) => document.owedMinor.map((owedMinor) => ({ owedMinor, document }))),
    ({ owedMinor, document }) => `${document.isSales} ${owedMinor}`,
  );
  const parties = [
    ...Map.groupBy(
      documents.filter(({ counterparty }) => firmWords(counterparty).length),
      ({ counterparty, isSales }) => `${isSales} ${firmWords(counterparty).join(' ')}`,
    ).values(),
  ].map((theirs) => ({ name: theirs[0]?.counterparty ?? null, documents: theirs, own: [] as Entry[] }));
  const byFirstWord = Map.groupBy(
    parties,
    ({ name, documents: [first] }) => `${first?.isSales} ${firmWords(name)[0]}`,
  );
  for (const entry of money) {
    const { entryDate, amountMinor, counterparty, description } = entry;
    if (!isSales(entry) && isWithoutInvoice(description)) continue;
    const words = normalizeImportText(description).split(' ');
    const isNamed = (party: string | null) =>
      counterparty && counterparty !== description
        ? sameParty(counterparty, party)
        : firmWords(party).every((word) => words.includes(word));
    const isBare = words.every((word) => FILLER.test(word));
    const same = byAmount.get(`${isSales(entry)} ${amountMinor}`) ?? [];
    if (
      same.some(
        ({ document }) =>
          isInTime(entryDate, document) &&
          // Where nobody is named, petrol and stationery may cost as much.
          (document.isSales ||
            document.counterparty !== null ||
            document.words.some((word) => words.includes(word))) &&
          mayBeSameParty(counterparty === description ? null : counterparty, document.counterparty) &&
          (document.entryDate === entryDate || (amountMinor % ROUND_MINOR !== 0 && !isBare)),
      )
    )
      told.add(entry);
    const named = [...new Set([...firmWords(counterparty), ...words])]
      .flatMap((word) => byFirstWord.get(`${isSales(entry)} ${word}`) ?? [])
      .find((party) => isNamed(party.name) && party.documents.some((own) => isInTime(entryDate, own)));
    named?.own.push(entry);
  }
  for (const { own, documents: theirs } of parties) {
    const owed = new Set(theirs.flatMap(({ owedMinor }) => owedMinor));
    const owedMinor = theirs.reduce((sum, document) => sum + (document.owedMinor[0] ?? 0), 0);
    const sum = sumOf(own);
    for (const entry of own)
      if (
        owed.has(entry.amountMinor) ||
        owed.has(sum) ||
        sum === owedMinor ||
        (entry.amountMinor < owedMinor && FOR_A_PART.test(textOf(entry)))
      )
        told.add(entry);
  }
  return told;
}

/** What a business that sells with VAT gets without any for something else. */
const isOfElse = (entry: ListedEntry): boolean => {
  const text = textOf(entry);
  return (
    EARNED_UNTAXED.test(text) || isGranted(text) || RENT.test(text) || isPartyAbroad(entry.counterparty ?? '')
  );
};

/**
 * The sales of the book's lists that have nothing but money or orders, where later sales with VAT come to as much: those of
 * the same days or months.
 */
function soldBefore<Entry extends ListedEntry>(
  inBook: readonly Entry[],
  added: readonly ListedEntry[],
): Set<Entry> {
  const sold = added.filter((entry) => isSales(entry) && entry.vatMinor > 0);
  const days = sold.map(({ entryDate }) => entryDate).sort();
  const [first = '', last = ''] = [days[0], days.at(-1)];
  const months = new Set(days.map(monthOf));
  const soldMinor = sumOf(sold);
  const ofMonths = inBook.filter((entry) => isSales(entry) && months.has(monthOf(entry.entryDate)));
  return new Set(
    [...Map.groupBy(ofMonths, listOf).values()].flatMap((list) => {
      const { papers, money } = partedBy(list);
      const own = papers.length ? [] : money.filter((entry) => !isOfElse(entry));
      const ofDays = own.filter(({ entryDate }) => entryDate >= first && entryDate <= last);
      return [own, ofDays].find((some) => some.length && sumOf(some) <= soldMinor) ?? [];
    }),
  );
}

/** What to ask before a list's entries are added to a book that may have them as money or orders, or as documents. */
export function twoListsDoubts(inBook: readonly ListedEntry[], added: readonly ListedEntry[]): string[] {
  const [book, list] = [partedBy(inBook), partedBy(added)];
  const stored = new Set([...toldByPapers(book.money, list.papers), ...soldBefore(inBook, added)]);
  // Of documents with VAT the list's own reader has asked.
  const untaxed = [...book.papers, ...list.papers].filter(({ vatMinor }) => !vatMinor);
  const paid = toldByPapers(list.money, untaxed);
  const tell = (entries: ReadonlySet<ListedEntry>) =>
    `(toplam ${formatMoneyMinor(sumOf([...entries]))}): ${namesOfSome([...entries])}`;
  return [
    stored.size > 0 &&
      `Bu listedeki satışlar ya da alışlar defterde KDV’siz ve belgesiz ${formatInteger(stored.size)} kayıtla zaten duruyor olabilir ${tell(stored)}. Onlar bu belgelerin siparişi, tahsilatı ya da ödemesiyse iki kez sayılır: öyleyse defterdekileri Kayıtlar sekmesinde iptal edin.`,
    paid.size > 0 &&
      `${formatInteger(paid.size)} kayıt, KDV’siz belgesi ayrıca sayılmış bir alışın ya da satışın ödemesi olabilir ${tell(paid)}. Öyleyse satırlarını dosyadan silip yeniden seçin; yoksa iki kez sayılır.`,
  ].filter((doubt) => doubt !== false);
}
