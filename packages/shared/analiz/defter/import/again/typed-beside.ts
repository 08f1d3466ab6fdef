// A list may have what was typed by hand as a part of something else: in a month's invoice, a till's report, a gross wage.
// No likeness tells it, so its user is told once of all that the data doesn't prove apart.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { taxesNamedIn } from '../../../../parametre/tax-deadline.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES, formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { sharesWord, tellingWords } from '../../../../text/party-key.ts';
import { type BookEntrySource, type ExpenseCategory, SALES_KINDS } from '../../entries.ts';
import { keptOf, numberOf, type RecordedDocument } from '../book/duplicates.ts';
import { areDues, haveOnePayer } from '../owed/payer-of-dues.ts';
import { isTakenOff } from '../payroll/support-taken-off.ts';
import { isCountedBeside } from '../payroll/taxes-paid.ts';
import { categoryOf, isWrittenAnew } from './typed-entries.ts';

const MOST_NAMED = 5;
/** A parking slip or a tip is what lists lack; of the same thing many may come to more. */
const SMALL_MINOR = 1000_00;
/** Their papers bear no VAT, so that a list of invoices has none of them. */
const WITHOUT_VAT: readonly ExpenseCategory[] = ['personel', 'sgk', 'kira', 'vergi_harc'];

const groupOf = ({ kind, entryDate }: RecordedDocument): string =>
  `${SALES_KINDS.includes(kind)} ${monthOf(entryDate)}`;
/** "Ekim ayı motorin" of 1 November has what was fuelled in October. */
function groupsOf(row: RecordedDocument): string[] {
  const before = addMonths(monthOf(row.entryDate), -1);
  const isNamed = normalizeImportText(row.description)
    .split(' ')
    .includes(FOLDED_MONTH_NAMES[Number(before.slice(5)) - 1] ?? '');
  return [groupOf(row), ...(isNamed ? [groupOf({ ...row, entryDate: `${before}-01` })] : [])];
}
const byGroupOf = <Row extends RecordedDocument>(rows: readonly Row[]) => {
  const groups = Map.groupBy(
    rows.flatMap((row) => groupsOf(row).map((group) => ({ row, group }))),
    ({ group }) => group,
  );
  return (entry: RecordedDocument) => (groups.get(groupOf(entry)) ?? []).map(({ row }) => row);
};
const paidOf = ({ amountMinor, vatMinor }: RecordedDocument): number => amountMinor + vatMinor;

/** Who is named beside other names, and who has a number beside other numbers, isn't among them. */
function isProvenApart(typed: RecordedDocument, listed: readonly RecordedDocument[]): boolean {
  const number = numberOf(typed);
  if (number && listed.every(numberOf)) return !listed.some((row) => numberOf(row) === number);
  // Of a flat or member that the list doesn't have.
  if (SALES_KINDS.includes(typed.kind) && areDues(typed))
    return listed.every(
      (row) => (!areDues(row) && paidOf(row) < paidOf(typed)) || haveOnePayer(typed, row) === false,
    );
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

const hasSumOf = (one: RecordedDocument, other: RecordedDocument): boolean =>
  one.amountMinor === other.amountMinor || paidOf(one) === paidOf(other);

/**
 * What was typed with its VAT is no payment, and so in no earlier paper; a list that has the month's other fuel by its name has
 * it nowhere else.
 */
function holdersOf(typed: RecordedDocument, listed: readonly RecordedDocument[]): RecordedDocument[] {
  const kind = categoryOf(typed);
  const isOfKind = (row: RecordedDocument) => categoryOf(row) === kind;
  const isNamed = kind !== 'diger' && listed.some(isOfKind);
  return listed.filter(
    (row) =>
      !typed.vatMinor ||
      hasSumOf(row, typed) ||
      (row.entryDate >= typed.entryDate && (!isNamed || isOfKind(row))),
  );
}

const isWage = (row: RecordedDocument): boolean => categoryOf(row) === 'personel';
const named = (row: RecordedDocument, name: RegExp): boolean =>
  name.test(normalizeImportText(row.description));

/** What an employer pays beside gross wages is in none of them, nor in anything but what staff costs. */
const mayHoldShare = (typed: RecordedDocument, row: RecordedDocument): boolean =>
  !named(typed, /^(?!.*\bisci\b).*\bisveren\b/) ||
  categoryOf(row) === 'sgk' ||
  (isWage(row) && !named(row, /\bbrut\b/));

/** A month's whole staff costs are more than the wages that its lists show as paid. */
const mayHaveWages = (typed: RecordedDocument, listed: readonly RecordedDocument[]): boolean =>
  isWage(typed) && listed.some(isWage);

/** Whoever cancels a payment for its payroll doesn't write it anew: another month's may be as much. */
const isPaidByPayroll = (cancelled: RecordedDocument, listed: readonly RecordedDocument[]): boolean =>
  (isWage(cancelled) || categoryOf(cancelled) === 'sgk') &&
  !named(cancelled, /\bbrut\b/) &&
  listed.some((row) => named(row, /\bbrut\b.*\bisveren\b/));

/** Whether it is withheld tax, the duty on its return, or what the state pays of premiums, in its user's own words. */
function isOfReturn(typed: RecordedDocument): boolean {
  const taxes = taxesNamedIn(typed.description);
  return SALES_KINDS.includes(typed.kind)
    ? isTakenOff(typed) || ['personel', 'sgk'].includes(categoryOf({ ...typed, kind: 'gider' }))
    : taxes.has('muhtasar') || taxes.has('damgavergisi');
}

/**
 * What a payment has beside a payroll's taxes and premiums is typed as it is asked for: a payment of another day has its own. What is
 * typed on a year's last day is December's, what was paid on it November's.
 */
const isAskedFor = (typed: RecordedDocument, listed: readonly RecordedDocument[]): boolean =>
  typed.entryDate.endsWith('-12-31')
    ? isOfReturn(typed)
    : (isCountedBeside(typed) || isTakenOff(typed)) &&
      !listed.some((row) => row.entryDate === typed.entryDate && row.description === typed.description);

/** The typed entries that rows of a list may have in them; whoever cancels a row writes it anew. */
export function typedBeside<Entry extends RecordedDocument>(
  typed: readonly Entry[],
  listed: readonly RecordedDocument[],
  cancelled: readonly RecordedDocument[],
): Entry[] {
  const [listedWith, cancelledWith] = [byGroupOf(listed), byGroupOf(cancelled)];
  const thingOf = (entry: Entry) => `${groupOf(entry)} ${normalizeImportText(entry.description)}`;
  const byThing = Map.groupBy(typed, thingOf);
  const sumOf = (rows: readonly RecordedDocument[] = []) => rows.reduce((sum, row) => sum + paidOf(row), 0);
  return typed.filter((entry) => {
    const isUntaxed = !entry.vatMinor && WITHOUT_VAT.includes(categoryOf(entry));
    const own = holdersOf(entry, listedWith(entry)).filter(
      (row) => (!isUntaxed || !row.vatMinor) && mayHoldShare(entry, row),
    );
    return (
      entry.kind !== 'kkeg' &&
      !isAskedFor(entry, own) &&
      // Its buyer writes it for each purchase from a farmer.
      entry.documentType !== 'mustahsil_makbuzu' &&
      !normalizeImportText(entry.description).includes('amortisman') &&
      sumOf(byThing.get(thingOf(entry))) >= SMALL_MINOR &&
      (entry.amountMinor <= sumOf(own) || mayHaveWages(entry, own)) &&
      (entry.kind !== 'demirbas' || own.some((row) => hasSumOf(row, entry))) &&
      !cancelledWith(entry).some(
        (row) => (hasSumOf(row, entry) || isWrittenAnew(row, entry)) && !isPaidByPayroll(row, own),
      ) &&
      !isProvenApart(entry, own)
    );
  });
}

/** Those that came after the lists of their month, which could not tell of them. */
export function typedSinceLists<
  Entry extends RecordedDocument & { source: BookEntrySource; createdAt: string },
>(inBook: readonly Entry[], cancelled: readonly RecordedDocument[]): Entry[] {
  const listed = inBook.filter(({ source }) => source !== 'elle');
  const listedWith = byGroupOf(listed);
  const isSince = (entry: Entry) => listedWith(entry).every(({ createdAt }) => createdAt <= entry.createdAt);
  return typedBeside(
    inBook.filter((entry) => entry.source === 'elle' && isSince(entry)),
    listed,
    cancelled,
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
