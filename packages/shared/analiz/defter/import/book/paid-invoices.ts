// What only pays an invoice that counts already: a cash book has both, and a payment has no VAT of its own.
import { addDays } from '../../../../dates/iso-date.ts';
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { isPartyAbroad } from '../../../../sirket/companies/abroad.ts';
import { areOneFirm, firmWords, mayBeSameParty, sameParty } from '../../../../text/party-key.ts';
import { type BookDocumentType, type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { FILLER, namesIn } from '../../ordinary-words.ts';
import { mayBeUncounted } from '../../uncounted.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { areRowsNumbered, EARNED_UNTAXED, isGranted } from '../judged/unclear-entries.ts';
import { isWithoutInvoice } from '../rows/row-meaning.ts';
import { askedBesides } from '../vat/bill-taxes.ts';
import { contentOf, numberOf } from './duplicates.ts';
import type { RefusedName } from './left-out-before.ts';
import { comesLate } from './left-out-proceeds.ts';
import { sumsOwed } from './sums-owed.ts';

/** An entry with VAT that a list or the book has. */
export interface CountedInvoice {
  entryDate: string;
  documentNo: string | null;
  kind: BookEntryKind;
  counterparty: string | null;
  description: string;
  amountMinor: number;
  vatMinor: number;
  vatWithheldMinor: number;
  withholdingMinor: number;
  /** A fee that nobody has paid yet counts on the day of its payment. */
  collected: boolean;
  /** None where it counts as paid on its own day. */
  collectedOn: string | null;
}

/** A document, and the payment that an import has left out as its own. */
export interface SettledDocument {
  document: string;
  by: string;
}

export const nameOfDocument = (
  entry: Parameters<typeof contentOf>[0] & { documentNo?: string | null },
): string => `${numberOf(entry)} ${contentOf(entry)}`;
const nameOfPayment = ({ entryDate, amountMinor }: CountedInvoice): string => `${entryDate} ${amountMinor}`;

/** A bank tells of a payment, an invoice or a till's receipt of what was bought. */
const MAY_PAY: readonly BookDocumentType[] = ['banka_dekontu', 'diger'];

/** That money went or came, without a word for what. */
const PAID =
  /^(?:odeme\w*|odenen(?:ler)?|odendi|odenis\w*|tahsil\w*|havale\w*|eft|fast|virman\w*|dekont\w*|tediye\w*|mahsu[bp]\w*|gecen|gecti|yatan|yatti|yatirilan)$/;
const BY_CHEQUE = /^(?:cek|cekle|senet\w*)$/;
const BY = /^(?:cek|cekle|senet\w*|pos|kredi|kart(?!us|on|vizit|postal)\w*)$/;
const BESIDE =
  /^(?:fatura\w*|fat|ft|no|nolu|ile|icin|gelen|giden|gonder\w*|cari\w*|borc\w*|alacak\w*|kapama\w*|taksi[dt]\w*|kismi|karsilig\w*|makbuz\w*|veresiye\w*|defter(?:in)?den|musteri(?:den|nin)?|(?:toptanci|satici)(?:ya|nin)?|mal|alindi|(?:ed|yap)il(?:di|en(?:ler)?)|ekstre\w*|harcama\w*|sirket|firma|isletme|ticari|otomatik|talimat\w*|dbs)$/;
/** What was sold or bought before is paid so, bit by bit. */
const BIT_BY_BIT = /^(?!.*\b(?:satis|alis|alim)).*\b(?:taksi[dt](?!li)|veresiye)/;

const BANK = /\b(?:banka(?:si)?|\w*bank|bbva|yapi kredi|kuveyt turk|\w+ katilim)\b/;
/** What a bank earns itself. */
const OF_BANK =
  /\b(?:masraf|komisyon|faiz|bsmv|kredi(?! kart)|hesap isletim|(?:eft|fast|havale|kart\w*) (?:ucret|aidat))/;
/** Whom an entry names; a bank merely passes money on. */
export const payeeOf = ({
  counterparty,
  description,
}: Pick<ImportedEntry, 'counterparty' | 'description'>): string | null =>
  BANK.test(normalizeImportText(counterparty)) && !OF_BANK.test(normalizeImportText(description))
    ? null
    : counterparty;

const isPaying = (word: string): boolean => PAID.test(word) || BY.test(word);

const wordsOf = (text: string | null): string[] => normalizeImportText(text).split(' ').filter(Boolean);

/** What a payment says beside how and when it was paid, without a legal form. */
const toldIn = (described: readonly string[]): readonly string[] =>
  firmWords(
    described.filter((word) => ![FILLER, BESIDE, PAID, BY].some((pattern) => pattern.test(word))).join(' '),
  );

/** Whether a payment's words name a firm, which banks shorten: "EFT BEREKET GIDA" is paid to "Bereket Gıda Toptan". */
export function namesFirm(described: readonly string[], firm: readonly string[]): boolean {
  if (firm.every((word) => described.includes(word))) return firm.length > 0;
  if (!described.includes(firm[0] ?? '')) return false;
  const told = toldIn(described);
  // "Elektrik" is what somebody bought, "Usta Et" a butcher.
  return (told.length > 1 || namesIn(told.join(' ')).length > 0) && areOneFirm(told, firm);
}

/** Whether they name it and nothing that was bought or sold. */
export const namesFirmAlone = (described: readonly string[], firm: readonly string[]): boolean =>
  namesFirm(described, firm) &&
  toldIn(described).every((word) => firm.some((own) => own.startsWith(word) || word.startsWith(own)));

const isSales = ({ kind }: { kind: BookEntryKind }): boolean => SALES_KINDS.includes(kind);

/** What was to be paid of an invoice, also without what the payer keeps back for the tax office. */
export interface PaidDocument {
  entries: readonly CountedInvoice[];
  entryDate: string;
  calledBy: string;
  amountMinor: number;
  owedMinor: readonly [whole: number, paidOut: number];
  /** Taxes beside its VAT may come to as much. */
  besidesMinor: number;
  words: ReadonlySet<string>;
  isSales: boolean;
  isOwed: boolean;
  /** Its list or its user tells when it was paid. */
  isDayTold: boolean;
}

/** An invoice has an entry for each of its rates. */
const documentsOf = (invoices: readonly CountedInvoice[], livesOfFees: boolean): PaidDocument[] =>
  [
    ...Map.groupBy(
      invoices,
      ({ entryDate, counterparty, documentNo, description }) =>
        `${entryDate} ${counterparty} ${documentNo ?? description}`,
    ).values(),
  ].map((rates) => {
    const { wholeMinor, paidOutMinor } = sumsOwed(rates, livesOfFees);
    return {
      entries: rates,
      entryDate: rates[0]?.entryDate ?? '',
      calledBy: [rates[0]?.documentNo, rates[0]?.counterparty ?? rates[0]?.description]
        .filter(Boolean)
        .join(' · '),
      amountMinor: rates.reduce((sum, { amountMinor }) => sum + amountMinor, 0),
      owedMinor: [wholeMinor, paidOutMinor],
      besidesMinor: rates.some(isSales) ? 0 : rates.reduce((sum, rate) => sum + askedBesides(rate), 0),
      words: new Set(rates.flatMap(({ description }) => wordsOf(description))),
      isSales: rates.some(isSales),
      isOwed: rates.some(({ collected }) => !collected),
      isDayTold: rates.some(({ collectedOn }) => collectedOn !== null),
    };
  });

/** The latest document that an amount pays, or those that follow each other and come to it. */
function paidOf(paidMinor: number, documents: readonly PaidDocument[]): readonly PaidDocument[] {
  const latest = documents.toReversed();
  const single =
    latest.find(({ owedMinor }) => owedMinor.includes(paidMinor)) ??
    latest.find(
      ({ owedMinor: [whole], besidesMinor }) => paidMinor > whole && paidMinor <= whole + besidesMinor,
    );
  if (single) return [single];
  for (const way of [0, 1] as const) {
    let [sum, first] = [0, 0];
    for (const [at, { owedMinor }] of latest.entries()) {
      sum += owedMinor[way];
      for (; sum > paidMinor; first += 1) sum -= latest[first]?.owedMinor[way] ?? sum;
      if (sum === paidMinor) return latest.slice(first, at + 1);
    }
  }
  return [];
}

/** Payments that follow each other and come to what was to be paid of a document, to the kuruş. */
function partsOfWhole<Entry extends CountedInvoice>(
  { owedMinor }: PaidDocument,
  payments: readonly Entry[],
): readonly Entry[] {
  const ordered = payments.toSorted((a, b) => a.entryDate.localeCompare(b.entryDate));
  for (const first of ordered.keys()) {
    let sum = 0;
    for (const [at, { amountMinor }] of ordered.entries()) {
      if (at < first) continue;
      sum += amountMinor;
      if (at > first && owedMinor.includes(sum)) return ordered.slice(first, at + 1);
    }
  }
  return [];
}

/** Round amounts easily make one another. */
const ROUND_MINOR = 100_00;
const LIRA_MINOR = 100;
const PAID_WITHIN_DAYS = 45;
const isLate = (document: PaidDocument, paidOn: string): boolean =>
  document.entryDate < addDays(paidOn, -PAID_WITHIN_DAYS);

/** Whoever passes on what customers paid: cards, banks, marketplaces. */
const PASSES_ON =
  /\b(?:\w*bank\w*|pos|\w*kart|(?:kredi|banka|yemek) kart(?:i|lari)|pazar ?yeri|platform\w*|odeme kurulus\w*)\b/;
const BY_CASH = /\b(?:nakit|pesin|elden)\b/;
const RENT = /\bkira/;
const COMMISSION = /\b(?:komisyon|hizmet|kesinti|aracilik|platform|pazar ?yeri|kargo|reklam|uyelik|isletim)/;
const CHARGED = /^(?:fatura\w*|fat|ft|gider\w*|masraf\w*)$/;

/** Whether a cost may be a commission: "Satış komisyonu", "Yolda A.Ş. Mart faturası", but not "Yedek parça faturası". */
function mayBeCommission({ description, counterparty }: CountedInvoice): boolean {
  const known = wordsOf(counterparty);
  return (
    COMMISSION.test(normalizeImportText(description)) ||
    wordsOf(description).every((word) => FILLER.test(word) || CHARGED.test(word) || known.includes(word))
  );
}

/** Whoever lodges guests sells nothing abroad, though their agent may sit there. */
const LODGING = /\b(?:konaklama|geceleme|oda (?:gelir|satis|ucret|bedel)|rezervasyon)/;

/**
 * A business sells with VAT or a paper. What it gets with neither from its bank or from whom it pays a commission is what
 * customers paid for these sales, whatever it is called, and no more than they come to.
 */
function passedOnReader<Entry extends CountedInvoice & Pick<ImportedEntry, 'documentType'>>(
  entries: readonly Entry[],
  invoices: readonly CountedInvoice[],
): (entry: Entry) => boolean {
  if (!invoices.some(isSales)) return () => false;
  const areNumbered = areRowsNumbered(entries);
  const hasNumber = (entry: Entry) =>
    entry.documentType !== 'banka_dekontu' && !areNumbered && numberOf(entry) !== '';
  const sold = new Map<string, number>();
  for (const sale of [...invoices, ...entries.filter((entry) => !entry.vatMinor && hasNumber(entry))]) {
    const month = monthOf(sale.entryDate);
    if (isSales(sale)) sold.set(month, (sold.get(month) ?? 0) + sale.amountMinor + sale.vatMinor);
  }
  // This month's sales may come later, and last month's not at all.
  const soldUntil = (month: string) =>
    Math.max(0, ...[...sold].flatMap(([of, soldMinor]) => (of <= month ? soldMinor : [])));
  // A till that tells its cash beside its cards without VAT tells what was sold.
  const isTill = entries.some(
    (entry) =>
      isSales(entry) &&
      !entry.vatMinor &&
      !hasNumber(entry) &&
      BY_CASH.test(normalizeImportText(entry.description)),
  );
  // A commission bears VAT; a landlord, an association or a supplier of goods may pay for something else.
  const charging = new Set(
    invoices.flatMap((invoice) =>
      invoice.kind === 'gider' && invoice.counterparty && mayBeCommission(invoice)
        ? invoice.counterparty
        : [],
    ),
  );
  const sellsAbroad = !invoices.some(
    (invoice) => isSales(invoice) && LODGING.test(normalizeImportText(invoice.description)),
  );
  return (entry) => {
    const text = normalizeImportText(`${entry.counterparty ?? ''} ${entry.description}`);
    const month = monthOf(entry.entryDate);
    return (
      isSales(entry) &&
      !hasNumber(entry) &&
      entry.amountMinor <= soldUntil(month) &&
      !EARNED_UNTAXED.test(text) &&
      !(sellsAbroad && isPartyAbroad(entry.counterparty ?? '')) &&
      !RENT.test(text) &&
      !isGranted(text) &&
      (PASSES_ON.test(isTill ? normalizeImportText(entry.counterparty) : text) ||
        [...charging].some((party) => sameParty(party, entry.counterparty)))
    );
  };
}

const BY_OTHERS =
  /^pesin satis bedeli\b|\b(?:pos|(?:kredi|banka) kart(?:i|lari)|yemek (?:kart|kupon|cek)(?:i|leri|lari)|pazar ?yeri|platform\w*|odeme kurulus\w*|uye ?isyeri)\b/;

/** It pays a pharmacy or an optician once a month for all they have billed it, less its cuts: no invoice has that sum. */
const INSURER = /\b(?:s[gs]k|sosyal guvenlik kurumu)\b/;

/** Money that came without VAT, and neither as a rent nor as a grant. */
export function mayComeOfSales(entry: CountedInvoice): boolean {
  const text = normalizeImportText(`${entry.counterparty ?? ''} ${entry.description}`);
  return (
    isSales(entry) &&
    !entry.vatMinor &&
    ![EARNED_UNTAXED, RENT].some((pattern) => pattern.test(text)) &&
    !isGranted(text)
  );
}

/** What came by cards, from marketplaces and from a billed insurer without VAT: money of sales that a till or invoices tell. */
export function proceedsIn<Entry extends CountedInvoice>(
  entries: readonly Entry[],
  inBook: readonly CountedInvoice[],
): Entry[] {
  const charging = [
    ...new Set(
      inBook.flatMap((cost) =>
        cost.kind === 'gider' && cost.counterparty && mayBeCommission(cost) ? cost.counterparty : [],
      ),
    ),
  ].map(firmWords);
  const isBilled = inBook.some(
    (sale) =>
      isSales(sale) && sale.vatMinor > 0 && INSURER.test(normalizeImportText(sale.counterparty ?? '')),
  );
  return entries.filter((entry) => {
    const text = normalizeImportText(`${entry.counterparty ?? ''} ${entry.description}`);
    return (
      mayComeOfSales(entry) &&
      (BY_OTHERS.test(text) ||
        (isBilled && INSURER.test(text)) ||
        charging.some((firm) => namesFirm(text.split(' '), firm)))
    );
  });
}

type Sale = Pick<CountedInvoice, 'entryDate' | 'kind' | 'description' | 'amountMinor' | 'vatMinor'>;

/** What banks call the money of cards: another account's is no sale. */
const ON_ACCOUNT =
  /^pesin satis bedeli\b|\b(?:pos|uye is ?yeri|bloke\w*|hesab\w* (?:gec|akt|yat)\w*|hesaptan|havale|eft|fast)\b/;

/**
 * Those of them that the book has sold: all of a month together is no more than these sales came to, or those of two months where it
 * comes weeks later. Where that leaves too little for the next one, the summary asks for the missing sales.
 */
export function proceedsOfSales<Entry extends CountedInvoice>(
  proceeds: readonly Entry[],
  /** What it has with VAT, and what other lists have without. */
  inBook: readonly Sale[],
): Entry[] {
  const isSold = (sale: Sale) =>
    isSales(sale) && (sale.vatMinor > 0 || !ON_ACCOUNT.test(normalizeImportText(sale.description)));
  const sumsOf = (some: readonly Sale[]) => {
    const sums = new Map<string, number>();
    for (const { entryDate, amountMinor, vatMinor } of some) {
      const month = monthOf(entryDate);
      sums.set(month, (sums.get(month) ?? 0) + amountMinor + vatMinor);
    }
    return sums;
  };
  const [came, sold] = [sumsOf(proceeds), sumsOf(inBook.filter(isSold))];
  const areLate = proceeds.every(comesLate);
  return proceeds.filter(({ entryDate }) => {
    const month = monthOf(entryDate);
    const [own, before] = [sold.get(month) ?? 0, sold.get(addMonths(month, -1)) ?? 0];
    return (came.get(month) ?? 0) <= (areLate ? own + before : Math.max(own, before));
  });
}

const isNamedWhole = (
  { counterparty, description }: Pick<CountedInvoice, 'counterparty' | 'description'>,
  firm: readonly string[],
): boolean => {
  const told = wordsOf(`${counterparty ?? ''} ${description}`);
  return firm.length > 1 && firm.every((word) => told.includes(word));
};

/** What a client advances is no fee. */
const FOR_HIS_CASE = /\b(?:masraf|harc|avans|emanet|depozito|bilirkisi)/;

/** A loan, a deposit or a wage is no payment of an invoice, whoever gets it. */
function mayBeForElse(entry: Pick<CountedInvoice, 'description' | 'kind'>): boolean {
  const text = normalizeImportText(entry.description);
  return (
    FOR_HIS_CASE.test(text) ||
    mayBeUncounted(text, entry.kind) ||
    (!isSales(entry) && isWithoutInvoice(entry.description))
  );
}

interface Party {
  documents: readonly PaidDocument[];
  words: readonly string[];
}

/** All that names a party in full, as a deposit and the rest, is to the kuruş what it was billed around those days. */
function paidInParts<Entry extends CountedInvoice>(
  parts: readonly Entry[],
  { documents, words }: Party,
): readonly PaidDocument[] {
  const [first, ...others] = parts;
  if (!first || (!others.length && mayBeForElse(first))) return [];
  if (!parts.every((entry) => isNamedWhole(entry, words)) || documents.some(({ isOwed }) => isOwed))
    return [];
  const near = documents.filter(({ entryDate: day }) =>
    parts.every(
      ({ entryDate }) =>
        addDays(day, -PAID_WITHIN_DAYS) <= entryDate && entryDate <= addDays(day, PAID_WITHIN_DAYS),
    ),
  );
  return paidOf(
    parts.reduce((sum, { amountMinor }) => sum + amountMinor, 0),
    near,
  );
}

export interface PaidInvoices<Entry> {
  /** Whose party, amount and words are those of a payment. */
  payments: ReadonlySet<Entry>;
  /** Where only its user can tell. */
  perhaps: ReadonlySet<Entry>;
  /** Those that name somebody and are what he was owed in their month, to the kuruş. */
  exact: ReadonlySet<Entry>;
  /** Those of which nothing but a sum tells it: another entry may have paid that bill. */
  bySum: ReadonlySet<Entry>;
  /** Those of whose sum every document was paid before: theirs may not be written yet. */
  unwritten: ReadonlySet<Entry>;
  /** Those that name a supplier alone whose invoices of these weeks count, and whether earlier lists have paid such. */
  ofSuppliers: ReadonlyMap<Entry, { words: readonly string[]; isPaidBefore: boolean }>;
  /** What each of the payments pays, where that is known, and what the others do if they are payments. */
  documents: ReadonlyMap<Entry, readonly PaidDocument[]>;
  maybeOf: ReadonlyMap<Entry, readonly PaidDocument[]>;
}

export function paidInvoices<Entry extends CountedInvoice & Pick<ImportedEntry, 'documentType'>>(
  entries: readonly Entry[],
  inBook: readonly CountedInvoice[],
  livesOfFees = false,
  /** They are what came into an account and went out of it, whatever they are called. */
  areMoved = false,
  settledBefore: readonly SettledDocument[] = [],
): PaidInvoices<Entry> {
  const invoices = [...inBook, ...entries]
    .filter(({ amountMinor, vatMinor }) => amountMinor > 0 && vatMinor > 0)
    .sort((a, b) => a.entryDate.localeCompare(b.entryDate));
  const parties = [
    ...Map.groupBy(
      invoices,
      (invoice) => `${isSales(invoice)} ${firmWords(invoice.counterparty).join(' ')}`,
    ).values(),
  ].map((own) => ({
    name: own[0]?.counterparty ?? null,
    words: firmWords(own[0]?.counterparty ?? null),
    isSales: own.some(isSales),
    documents: documentsOf(own, livesOfFees),
    openMinor: own.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0),
  }));
  const sides = new Set(parties.map((party) => party.isSales));
  /** Of a list with VAT what has none may have been bought without it. */
  const taxed = new Set(entries.filter(({ vatMinor }) => vatMinor > 0).map(isSales));
  const byAmount = Map.groupBy(
    parties.flatMap((party) => party.documents.map((document) => ({ party, document }))),
    ({ party, document }) => `${party.isSales} ${document.owedMinor[0]}`,
  );
  // A list without VAT has bills, too; rents and wages are merely paid each month.
  const bills = Map.groupBy(
    entries.filter(({ vatMinor, description }) => !vatMinor && !wordsOf(description).some(isPaying)),
    (entry) => `${isSales(entry)} ${entry.amountMinor}`,
  );
  const ofBook = Map.groupBy(
    documentsOf(
      inBook.filter(({ vatMinor }) => vatMinor > 0),
      livesOfFees,
    ),
    ({ owedMinor }) => owedMinor[0],
  );
  const billed = (sold: boolean, paidMinor: number, day: string, isTold: boolean): boolean =>
    !sold &&
    (ofBook.get(paidMinor) ?? []).some(
      ({ entryDate, isSales }) =>
        !isSales &&
        entryDate <= day &&
        entryDate >= addDays(day, isTold || paidMinor % ROUND_MINOR ? -PAID_WITHIN_DAYS : 0),
    );
  const isPassedOn = passedOnReader(entries, invoices);
  const payments = new Set<Entry>();
  const perhaps = new Set<Entry>();
  const exact = new Set<Entry>();
  const bySum = new Set<Entry>();
  const unwritten = new Set<Entry>();
  const paidBy = new Map<Entry, readonly PaidDocument[]>();
  const maybeOf = new Map<Entry, readonly PaidDocument[]>();
  const ofSuppliers = new Map<Entry, { words: readonly string[]; isPaidBefore: boolean }>();
  const ofParty = new Map<Party, Entry[]>();
  const taken = new Set<PaidDocument>();
  const parts = new Map<PaidDocument, Entry[]>();
  const paidEarlier = Map.groupBy(settledBefore, ({ document }) => document);
  /** A statement that comes again brings the same payments. */
  const isFreeFor = (some: readonly Entry[], document: PaidDocument): boolean => {
    const names = some.map(nameOfPayment);
    return (
      !taken.has(document) &&
      document.entries.every(
        (own) => paidEarlier.get(nameOfDocument(own))?.some(({ by }) => names.includes(by)) ?? true,
      )
    );
  };
  for (const entry of entries) {
    const { kind, documentType, description, amountMinor, entryDate } = entry;
    if (entry.vatMinor || entry.withholdingMinor || amountMinor <= 0) continue;
    if (kind === 'kkeg' || !MAY_PAY.includes(documentType)) continue;
    // Its own invoices are paid to the bank itself.
    const isBanks = ({ name, documents }: (typeof parties)[number]) =>
      sameParty(entry.counterparty, name) && paidOf(amountMinor, documents).length > 0;
    const isFree = (document: PaidDocument) => isFreeFor([entry], document);
    const counterparty = payeeOf(entry) ?? (parties.some(isBanks) ? entry.counterparty : null);
    const described = wordsOf(description);
    // A cash book may name its party in the description alone.
    const isNamedIn = ({ name, words }: (typeof parties)[number]) =>
      counterparty && counterparty !== description
        ? sameParty(counterparty, name)
        : namesFirm(described, words);
    const named = parties.filter(
      (party) => party.words.length && party.isSales === isSales(entry) && isNamedIn(party),
    );
    const names = new Set(named.flatMap(({ name }) => wordsOf(name)));
    const goods = described.filter(
      (word) => !names.has(word) && ![FILLER, BESIDE, PAID, BY].some((pattern) => pattern.test(word)),
    );
    // A cash book calls "Elektrik" what Enerjisa has billed.
    const isByCheque = described.some((word) => BY_CHEQUE.test(word));
    const isBilled = !counterparty && billed(isSales(entry), amountMinor, entryDate, isByCheque);
    const isToldPaid = documentType === 'banka_dekontu' || described.some((word) => PAID.test(word));
    const own = named.flatMap(({ documents }) => documents).filter((one) => one.entryDate <= entryDate);
    const isOfGoods = ({ words }: PaidDocument) => goods.every((word) => words.has(word));
    const others = own.length
      ? []
      : (byAmount.get(`${isSales(entry)} ${amountMinor}`) ?? []).filter(
          ({ party, document }) =>
            document.entryDate <= entryDate &&
            mayBeSameParty(party.name, counterparty) &&
            isOfGoods(document),
        );
    const settled = own.length
      ? paidOf(amountMinor, own.filter(isFree))
      : others.flatMap(({ document }) => (isFree(document) ? document : [])).slice(-1);
    const isWhole = settled.length > 0;
    if (!isWhole && paidOf(amountMinor, own).length) unwritten.add(entry);
    const isCounted = ![...own, ...others.map(({ document }) => document)].some(({ isOwed }) => isOwed);
    // A patient calls his doctor's receipt "Seans" or "Muayene": there is nothing else that he buys of him. Nor is what somebody
    // pays in his full name for another thing to the kuruş what he was billed just then.
    const isOfNamed = named.some(
      ({ words, documents }) =>
        isNamedWhole(entry, words) &&
        settled.every((document) => documents.includes(document) && !isLate(document, entryDate)),
    );
    const isFee = (livesOfFees ? isSales(entry) && settled.length === 1 : isOfNamed) && !mayBeForElse(entry);
    const isOwn = isWhole && isCounted && (!own.length || !goods.length || isFee || own.some(isOfGoods));
    // To the kuruş what was billed lately; whole lira, a wage or a premium may be as much as some other bill.
    const isExact = isBilled && amountMinor % LIRA_MINOR !== 0 && !isWithoutInvoice(description);
    if ((isToldPaid && (isOwn || isExact)) || (areMoved && isOwn && own.length > 0)) {
      payments.add(entry);
      paidBy.set(entry, settled);
      for (const document of settled) taken.add(document);
    } else if (unwritten.has(entry)) perhaps.add(entry);
    else if (isWhole && (own.length || isToldPaid)) {
      perhaps.add(entry);
      maybeOf.set(entry, settled);
      // A fee that is the same each month may be last month's, which was paid then unless another is known to have been.
      const areKnown = own.some((one) => one.entries.some((bill) => paidEarlier.has(nameOfDocument(bill))));
      const isOfMonth = (one: PaidDocument) => monthOf(one.entryDate) === monthOf(entryDate);
      if (own.length && settled.every((one) => isOfMonth(one) || (areKnown && !isLate(one, entryDate))))
        exact.add(entry);
    }
    // Whoever sends invoices is paid for them, in whatever parts; a patient who has paid all may have come again.
    else if (
      !taxed.has(isSales(entry)) &&
      !numberOf(entry) &&
      named.some(
        ({ words, openMinor }) =>
          namesFirmAlone(described, words) && (!isSales(entry) || amountMinor <= openMinor),
      )
    ) {
      perhaps.add(entry);
      for (const document of areMoved && isCounted ? own : [])
        if (isFree(document) && !isLate(document, entryDate))
          parts.set(document, [...(parts.get(document) ?? []), entry]);
    } else if (isBilled) {
      perhaps.add(entry);
      bySum.add(entry);
    } else if (BIT_BY_BIT.test(described.join(' ')) && own.some(isOfGoods)) perhaps.add(entry);
    // Beside sales with VAT "POS" without any is what came of them.
    else if (!goods.length && sides.has(isSales(entry)) && (isToldPaid || described.some(isPaying)))
      perhaps.add(entry);
    else if (
      goods.length &&
      described.some(isPaying) &&
      !isWithoutInvoice(description) &&
      bills
        .get(`${isSales(entry)} ${amountMinor}`)
        ?.some(
          (bill) =>
            bill.entryDate <= entryDate &&
            mayBeSameParty(bill.counterparty, counterparty) &&
            goods.every((word) => wordsOf(bill.description).includes(word)),
        )
    )
      perhaps.add(entry);
    else if (isPassedOn(entry)) perhaps.add(entry);
    const supplier = named.find(({ words }) => !isSales(entry) && namesFirmAlone(described, words));
    if (supplier && perhaps.has(entry) && own.some((one) => !isLate(one, entryDate)))
      ofSuppliers.set(entry, {
        words: supplier.words,
        isPaidBefore: supplier.documents.some(
          (one) =>
            monthOf(one.entryDate) < monthOf(entryDate) &&
            one.entries.some((bill) => paidEarlier.has(nameOfDocument(bill))),
        ),
      });
    if (payments.has(entry) || perhaps.has(entry)) for (const party of named) party.openMinor -= amountMinor;
    if (!payments.has(entry))
      for (const party of named) ofParty.set(party, [...(ofParty.get(party) ?? []), entry]);
  }
  for (const [document, some] of parts) {
    if (taken.has(document)) continue;
    for (const entry of partsOfWhole(
      document,
      some.filter((one) => !payments.has(one)),
    )) {
      perhaps.delete(entry);
      payments.add(entry);
      paidBy.set(entry, [document]);
      taken.add(document);
    }
  }
  // A fee counts with each part that was paid of it.
  for (const [{ words, documents }, some] of livesOfFees ? [] : ofParty) {
    const open = some.filter((one) => !payments.has(one));
    const free = documents.filter((document) => isFreeFor(open, document));
    const settled = paidInParts(open, { words, documents: free });
    for (const entry of settled.length ? open : []) {
      perhaps.delete(entry);
      payments.add(entry);
      paidBy.set(entry, settled);
    }
  }
  return { payments, perhaps, exact, bySum, unwritten, ofSuppliers, documents: paidBy, maybeOf };
}

/** Payments to suppliers of whom such were left out before, by their user or as an invoice's to the kuruş: in whatever parts, and before this month's invoices have come. */
export const suppliersPaidAgain = <Entry extends CountedInvoice>(
  { ofSuppliers }: Pick<PaidInvoices<Entry>, 'ofSuppliers'>,
  refused: readonly RefusedName[],
): Entry[] => {
  const before = refused.filter(
    (name) => !isSales(name) && !name.isSingle && !name.instalmentOf && !name.late,
  );
  return [...ofSuppliers].flatMap(([entry, { words, isPaidBefore }]) =>
    isPaidBefore || before.some(({ description }) => namesFirmAlone(wordsOf(description), words))
      ? [entry]
      : [],
  );
};

/** What the payments that a list leaves out by itself have settled. */
export const settledBy = <Entry extends CountedInvoice>({
  documents,
}: Pick<PaidInvoices<Entry>, 'documents'>): SettledDocument[] =>
  [...documents].flatMap(([payment, paid]) =>
    paid.flatMap(({ entries }) =>
      entries.map((own) => ({ document: nameOfDocument(own), by: nameOfPayment(payment) })),
    ),
  );

export const withSettled = (
  before: readonly SettledDocument[],
  now: readonly SettledDocument[],
): SettledDocument[] => [
  ...new Map([...before, ...now].map((one) => [`${one.document} ${one.by}`, one])).values(),
];

/**
 * The money in a book that came or went for documents which are only added now, and these documents: what would have been left
 * out as their payment, had they come first.
 */
export function paidBefore<Entry extends CountedInvoice & Pick<ImportedEntry, 'documentType'>>(
  inBook: readonly Entry[],
  added: readonly CountedInvoice[],
  livesOfFees: boolean,
): ReadonlySet<CountedInvoice> {
  const isAdded = new Set(added);
  return new Set(
    [...paidInvoices(inBook, added, livesOfFees).documents].flatMap(([entry, paid]) => {
      const own = paid.flatMap(({ entries }) => entries).filter((one) => isAdded.has(one));
      return own.length ? [entry, ...own] : [];
    }),
  );
}

type Sold = Parameters<typeof numberOf>[0] &
  Pick<ImportedEntry, 'kind' | 'entryDate' | 'amountMinor' | 'vatMinor'>;

export interface UntaxedSales<Entry = ImportedEntry> {
  sold: Entry[];
  /** What the book's own sales of those months come to, with their VAT. */
  bookedMinor: number;
}

/**
 * A list of card payments or of a bank's receipts is what came of the month's sales: none of it has VAT, and it is no more
 * than these.
 */
export function untaxedSales<Entry extends Sold>(
  entries: readonly Entry[],
  inBook: readonly CountedInvoice[],
): UntaxedSales<Entry> | null {
  const sold = entries.filter((entry) => isSales(entry) && entry.amountMinor > 0);
  const months = new Set(sold.map(({ entryDate }) => monthOf(entryDate)));
  const booked = inBook.filter((entry) => isSales(entry) && months.has(monthOf(entry.entryDate)));
  const sumOf = (some: readonly Pick<CountedInvoice, 'amountMinor' | 'vatMinor'>[]) =>
    some.reduce((sum, { amountMinor, vatMinor }) => sum + amountMinor + vatMinor, 0);
  const [sumMinor, bookedMinor] = [sumOf(sold), sumOf(booked)];
  const isOfMoney = sold.every((entry) => !entry.vatMinor && !numberOf(entry));
  return sold.length > 0 && isOfMoney && sumMinor <= bookedMinor ? { sold, bookedMinor } : null;
}
