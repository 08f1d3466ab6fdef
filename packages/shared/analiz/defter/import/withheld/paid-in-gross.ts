// A gross rent or fee has in it what its payee got and the tax that was withheld for him: neither counts again.
import { addDays } from '../../../../dates/iso-date.ts';
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { mayBeSameParty, sameParty } from '../../../../text/party-key.ts';
import { SALES_KINDS } from '../../entries.ts';
import { FILLER } from '../../ordinary-words.ts';
import { namesFee } from '../../self-employed.ts';
import { type CountedInvoice, payeeOf } from '../book/paid-invoices.ts';
import { monthTold } from '../days/month-told.ts';
import { costCategoryOf } from '../headings/cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { WITHHELD_SHARES } from './withheld-tax.ts';

const PAID = /^(?:ode(?:me|nen|ndi|nis)\w*|tahsil\w*|havale\w*|eft|fast|virman\w*|yat(?:an|ti|iri\w*))$/;
/** "Stopaj ödemesi", "Muayenehane kira stopajı", but neither "Kira (stopaj dahil)" nor "Stopaj iadesi". */
const TAX = /^(?:stopaji?|muhtasar|muhsgk|beyan\w*|gelir|vergi(?:si)?|gv|damga|vergisinin)$/;
const ENDS_IN_TAX = /\b(?:stopaji?|muhtasar|muhsgk)(?: (?:ve |damga |gelir |beyan\w* |vergi(?:si)?\b ?)*)?$/;
/** The tax of wages is a cost beside their net. */
const OF_WAGES = /\b(?:ucret\w*|maas\w*|personel\w*|isci\w*|calisan\w*|eleman\w*|huzur)\b/;

const STEM = 4;
const PAID_WITHIN_DAYS = 45;
/** Who pays a month after a rent pays the next one. */
const NEXT_RENT_DAYS = 25;
/** A return is for a month or a quarter, and its tax is paid in the month after it. */
const MONTHS_OF_RETURN = [1, 3];
const MONTHS_BEFORE = [0, 1, 2, 3];

const isSales = ({ kind }: Pick<CountedInvoice, 'kind'>): boolean => SALES_KINDS.includes(kind);
const wordsOf = (text: string): string[] => normalizeImportText(text).split(' ').filter(Boolean);
const isTold = (word: string, within: readonly string[]): boolean =>
  within.some((own) => own.startsWith(word.slice(0, Math.max(STEM, word.length - 2))));

const sumOf = (some: readonly CountedInvoice[]): number =>
  some.reduce((sum, { withholdingMinor }) => sum + withholdingMinor, 0);

type Payment = Pick<
  ImportedEntry,
  'entryDate' | 'kind' | 'amountMinor' | 'description' | 'counterparty' | 'documentType'
>;

const isRent = ({ description }: Pick<CountedInvoice, 'description'>): boolean =>
  /\bkira/.test(normalizeImportText(description));

/** Whether an amount of another month may be paid so late. */
function isPaidLate(entry: Payment, gross: CountedInvoice): boolean {
  const told = isRent(gross) ? monthTold(entry) : null;
  if (told && told !== (monthTold(gross) ?? monthOf(gross.entryDate))) return false;
  const days = isRent(gross) && !told ? NEXT_RENT_DAYS : PAID_WITHIN_DAYS;
  return gross.entryDate <= entry.entryDate && gross.entryDate >= addDays(entry.entryDate, -days);
}

/** Whether an entry is the payment of what was left of a gross amount. */
function paysNet(entry: Payment, gross: CountedInvoice): boolean {
  const { entryDate, amountMinor, description, documentType } = entry;
  const isSameMonth = monthOf(gross.entryDate) === monthOf(entryDate);
  if (gross.amountMinor - gross.withholdingMinor !== amountMinor || isSales(gross) !== isSales(entry))
    return false;
  const payer = payeeOf(entry);
  const words = wordsOf(description);
  const isToldPaid = documentType === 'banka_dekontu' || words.some((word) => PAID.test(word));
  const known = [...wordsOf(gross.description), ...wordsOf(gross.counterparty ?? '')];
  return (
    (isToldPaid
      ? isSameMonth || isPaidLate(entry, gross)
      : isSameMonth && sameParty(payer, gross.counterparty)) &&
    mayBeSameParty(payer, gross.counterparty) &&
    words.every((word) => FILLER.test(word) || PAID.test(word) || isTold(word, known))
  );
}

const toldOf = ({ description }: CountedInvoice): string[] =>
  wordsOf(description).filter((word) => !FILLER.test(word) && !PAID.test(word));

const isTax = (entry: CountedInvoice): boolean =>
  entry.kind === 'gider' && ENDS_IN_TAX.test(toldOf(entry).join(' '));
const isOfWages = (entry: CountedInvoice): boolean => OF_WAGES.test(toldOf(entry).join(' '));

/** The costs of which a tax may be, by its return: all of a month or a quarter, or those to one payee. */
function returnsBefore<Cost extends CountedInvoice>(
  { entryDate }: ImportedEntry,
  costs: readonly Cost[],
): Cost[][] {
  const parts = [
    costs,
    ...Map.groupBy(costs, ({ counterparty, description }) => counterparty ?? description).values(),
  ];
  return MONTHS_BEFORE.flatMap((before) =>
    MONTHS_OF_RETURN.flatMap((length) => {
      const last = addMonths(monthOf(entryDate), -before);
      const first = addMonths(last, 1 - length);
      return parts.map((own) =>
        own.filter(({ entryDate: day }) => monthOf(day) >= first && monthOf(day) <= last),
      );
    }),
  );
}

/** Whether an entry is the tax that was withheld from gross costs; one return has that of all of them. */
function paysWithheld(
  entry: ImportedEntry,
  costs: readonly CountedInvoice[],
  hasGrossWages: boolean,
): boolean {
  if (!isTax(entry)) return false;
  const isWhole = toldOf(entry).every((word) => TAX.test(word));
  if ((isWhole || isOfWages(entry)) && hasGrossWages) return true;
  if (isOfWages(entry)) return false;
  return returnsBefore(entry, costs)
    .map(sumOf)
    .some((sum) => sum > 0 && (isWhole ? sum <= entry.amountMinor : sum === entry.amountMinor));
}

const [SHARE_OF_RENT = 0] = WITHHELD_SHARES;
const NET_OF_RENT = 1 - SHARE_OF_RENT;
const ROUNDING_MINOR = 100;
const isSum = (one: number, other: number): boolean => Math.abs(one - other) <= ROUNDING_MINOR;

/** Rents and fees without a word of withheld tax, with what was withheld if they are gross, as a fee with VAT is. */
const paidAsGross = (entries: readonly CountedInvoice[]): CountedInvoice[] =>
  entries
    .filter(
      (entry) =>
        !isSales(entry) &&
        entry.amountMinor > 0 &&
        !entry.withholdingMinor &&
        (entry.vatMinor ? namesFee(entry) : isRent(entry)) &&
        !isTax(entry),
    )
    .map((entry) => ({ ...entry, withholdingMinor: Math.round(entry.amountMinor * SHARE_OF_RENT) }));

/** A tax of 7.000 is a fifth of a gross rent of 35.000, but a fourth of a net one of 28.000. */
function paysTaxOfGross(entry: ImportedEntry, paid: readonly CountedInvoice[]): boolean {
  if (!isTax(entry) || isOfWages(entry)) return false;
  const sums = returnsBefore(entry, paid).map(sumOf);
  return (
    sums.some((sum) => sum > 0 && isSum(sum, entry.amountMinor)) &&
    !sums.some((sum) => sum > 0 && isSum(sum / NET_OF_RENT, entry.amountMinor))
  );
}

const WAGE = /^(?:ucret\w*|maas\w*|personel\w*|net)$/;
/** Social security and tax leave between half of a wage and 85 % of the least one. */
const NET_OF_WAGE = [0.5, 0.86] as const;

/** Whether an entry is what an employee got of a wage that the list has as "Brüt ücret". */
function paysNetWage(entry: ImportedEntry, wages: readonly ImportedEntry[]): boolean {
  const words = wordsOf(entry.description).filter((word) => !FILLER.test(word) && !PAID.test(word));
  const [least, most] = NET_OF_WAGE;
  return (
    entry.kind === 'gider' &&
    words.every((word) => WAGE.test(word)) &&
    wages.some(
      (gross) =>
        monthOf(gross.entryDate) === monthOf(entry.entryDate) &&
        sameParty(entry.counterparty, gross.counterparty) &&
        entry.amountMinor >= gross.amountMinor * least &&
        entry.amountMinor <= gross.amountMinor * most,
    )
  );
}

const ADVANCE = /\bavans/;
/** "Yol avansı" and "Benzin avansı" pay for what staff buy; "Garson avansı" is the waiter's own. */
const FOR_OUTLAYS =
  /\b(?:is|(?:yol|seyahat|harcirah|masraf|gider|harc|yakit|yemek|otel|nakliye|mal|siparis|proje)\w*) avans/;
function isForOutlays(entry: ImportedEntry): boolean {
  const description = toldOf(entry).join(' ');
  const category = costCategoryOf({ description, counterparty: null, vatMinor: 0 });
  return FOR_OUTLAYS.test(description) || (category !== null && category !== 'personel');
}

/** Whether an entry is what an employee got early of a wage that the list or the book has whole. */
function isWageAdvance(entry: ImportedEntry, wages: readonly CountedInvoice[]): boolean {
  return (
    entry.kind === 'gider' &&
    ADVANCE.test(normalizeImportText(entry.description)) &&
    !isForOutlays(entry) &&
    wages.some(
      (gross) =>
        monthOf(gross.entryDate) === monthOf(entry.entryDate) &&
        entry.amountMinor < gross.amountMinor &&
        (sameParty(entry.counterparty, gross.counterparty) ||
          (isOfWages(entry) &&
            (OF_WAGES.test(normalizeImportText(gross.counterparty)) ||
              mayBeSameParty(entry.counterparty, gross.counterparty)))),
    )
  );
}

/** Those that pay what was left of gross amounts: each of these is paid once, the earliest first. */
function paymentsOfNet<Entry extends Payment>(
  payments: readonly Entry[],
  gross: readonly CountedInvoice[],
): ReadonlySet<Entry> {
  const byNet = Map.groupBy(
    gross.toSorted((a, b) => a.entryDate.localeCompare(b.entryDate)),
    ({ amountMinor, withholdingMinor }) => amountMinor - withholdingMinor,
  );
  return new Set(
    payments
      .toSorted((a, b) => a.entryDate.localeCompare(b.entryDate))
      .filter((entry) => {
        const open = byNet.get(entry.amountMinor) ?? [];
        const at = open.findIndex((one) => paysNet(entry, one));
        return at >= 0 && open.splice(at, 1).length > 0;
      }),
  );
}

/** The entries that seem to be a part of a gross amount which the list or the book has counted. */
export function paidInGross(
  entries: readonly ImportedEntry[],
  inBook: readonly CountedInvoice[],
  /** Payments in whose place their user has written the gross amounts. */
  cancelled: readonly (Payment & CountedInvoice)[] = [],
): ReadonlySet<ImportedEntry> {
  // A list may come again with more in it.
  const keyOf = ({ entryDate, kind, amountMinor, withholdingMinor, description }: CountedInvoice) =>
    [entryDate, kind, amountMinor, withholdingMinor, normalizeImportText(description)].join(' ');
  const isGross = ({ amountMinor, withholdingMinor }: CountedInvoice) =>
    amountMinor > 0 && withholdingMinor > 0;
  const known = new Set(entries.map(keyOf));
  const counted = [...entries, ...inBook.filter((one) => !known.has(keyOf(one)))];
  const gross = counted.filter(isGross);
  const costs = gross.filter((one) => !isSales(one));
  const isNet = ({ amountMinor, vatMinor, withholdingMinor }: CountedInvoice) =>
    amountMinor > 0 && !vatMinor && !withholdingMinor;
  const ofNet = paymentsOfNet<Payment>(
    [...entries, ...cancelled.filter((one) => !known.has(keyOf(one)))].filter(isNet),
    gross.filter(({ vatMinor }) => !vatMinor),
  );
  const paid = paidAsGross(counted);
  // Nobody keeps tax back from an accountant's company, which its name may leave open.
  const untaxed = [paid, paid.filter(({ vatMinor }) => !vatMinor)];
  const isGrossWage = (entry: CountedInvoice) =>
    entry.kind === 'gider' && /\bbrut\b/.test(normalizeImportText(entry.description)) && isOfWages(entry);
  const grossWages = entries.filter(isGrossWage);
  const wages = counted.filter(isGrossWage);
  return new Set(
    entries.filter(
      (entry) =>
        isNet(entry) &&
        (untaxed.some((some) => paysTaxOfGross(entry, some)) ||
          paysNetWage(entry, grossWages) ||
          isWageAdvance(entry, wages) ||
          ofNet.has(entry) ||
          paysWithheld(entry, costs, grossWages.length > 0)),
    ),
  );
}
