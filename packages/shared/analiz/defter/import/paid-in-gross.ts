// A gross rent or fee has in it what its payee got and the tax that was withheld for him: neither counts again.
import { addDays } from '../../../dates/iso-date.ts';
import { addMonths, monthOf } from '../../../dates/months.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { mayBeSameParty, sameParty } from '../../../text/party-key.ts';
import { SALES_KINDS } from '../entries.ts';
import { FILLER } from '../ordinary-words.ts';
import { type CountedInvoice, payeeOf } from './paid-invoices.ts';
import type { ImportedEntry } from './parse-rows.ts';

const PAID = /^(?:ode(?:me|nen|ndi|nis)\w*|tahsil\w*|havale\w*|eft|fast|virman\w*|yat(?:an|ti|iri\w*))$/;
/** "Stopaj ödemesi", "Muayenehane kira stopajı", but neither "Kira (stopaj dahil)" nor "Stopaj iadesi". */
const TAX = /^(?:stopaji?|muhtasar|muhsgk|beyan\w*|gelir|vergi(?:si)?|gv|damga|vergisinin)$/;
const ENDS_IN_TAX = /\b(?:stopaji?|muhtasar|muhsgk)(?: (?:ve |damga |gelir |beyan\w* |vergi(?:si)?\b ?)*)?$/;
/** The tax of wages is a cost beside their net. */
const OF_WAGES = /\b(?:ucret\w*|maas\w*|personel\w*|isci\w*|calisan\w*|eleman\w*|huzur)\b/;

const STEM = 4;
const PAID_WITHIN_DAYS = 45;
/** A return is for a month or a quarter, and its tax is paid in the month after it. */
const MONTHS_OF_RETURN = [1, 3];
const MONTHS_BEFORE = [0, 1, 2, 3];

const isSales = ({ kind }: Pick<CountedInvoice, 'kind'>): boolean => SALES_KINDS.includes(kind);
const wordsOf = (text: string): string[] => normalizeImportText(text).split(' ').filter(Boolean);
const isTold = (word: string, within: readonly string[]): boolean =>
  within.some((own) => own.startsWith(word.slice(0, Math.max(STEM, word.length - 2))));

const sumOf = (some: readonly CountedInvoice[]): number =>
  some.reduce((sum, { withholdingMinor }) => sum + withholdingMinor, 0);

/** Whether an entry is the payment of what was left of a gross amount. */
function paysNet(entry: ImportedEntry, gross: CountedInvoice): boolean {
  const { entryDate, amountMinor, description, documentType } = entry;
  const isSameMonth = monthOf(gross.entryDate) === monthOf(entryDate);
  const isSoonAfter =
    gross.entryDate <= entryDate && gross.entryDate >= addDays(entryDate, -PAID_WITHIN_DAYS);
  if (gross.amountMinor - gross.withholdingMinor !== amountMinor || isSales(gross) !== isSales(entry))
    return false;
  const payer = payeeOf(entry);
  const words = wordsOf(description);
  const isToldPaid = documentType === 'banka_dekontu' || words.some((word) => PAID.test(word));
  const known = [...wordsOf(gross.description), ...wordsOf(gross.counterparty ?? '')];
  return (
    (isToldPaid ? isSameMonth || isSoonAfter : isSameMonth && sameParty(payer, gross.counterparty)) &&
    mayBeSameParty(payer, gross.counterparty) &&
    words.every((word) => FILLER.test(word) || PAID.test(word) || isTold(word, known))
  );
}

/** Whether an entry is the tax that was withheld from gross costs; one return has that of all of them. */
function paysWithheld(
  { kind, description, entryDate, amountMinor }: ImportedEntry,
  costs: readonly CountedInvoice[],
  hasGrossWages: boolean,
): boolean {
  const words = wordsOf(description).filter((word) => !FILLER.test(word) && !PAID.test(word));
  if (kind !== 'gider' || !ENDS_IN_TAX.test(words.join(' '))) return false;
  const isOfAll = words.every((word) => TAX.test(word));
  const isOfWages = OF_WAGES.test(words.join(' '));
  if ((isOfAll || isOfWages) && hasGrossWages) return true;
  if (isOfWages) return false;
  const parts = [
    costs,
    ...Map.groupBy(costs, ({ counterparty, description }) => counterparty ?? description).values(),
  ];
  return MONTHS_BEFORE.some((before) =>
    MONTHS_OF_RETURN.some((length) => {
      const last = addMonths(monthOf(entryDate), -before);
      const first = addMonths(last, 1 - length);
      return parts.some((own) => {
        const withheld = sumOf(
          own.filter(({ entryDate: day }) => monthOf(day) >= first && monthOf(day) <= last),
        );
        return withheld > 0 && (isOfAll ? withheld <= amountMinor : withheld === amountMinor);
      });
    }),
  );
}

/** The entries that seem to be a part of a gross amount which the list or the book has counted. */
export function paidInGross(
  entries: readonly ImportedEntry[],
  inBook: readonly CountedInvoice[],
): ReadonlySet<ImportedEntry> {
  // A list may come again with more in it.
  const keyOf = ({ entryDate, kind, amountMinor, withholdingMinor, description }: CountedInvoice) =>
    [entryDate, kind, amountMinor, withholdingMinor, normalizeImportText(description)].join(' ');
  const isGross = ({ amountMinor, withholdingMinor }: CountedInvoice) =>
    amountMinor > 0 && withholdingMinor > 0;
  const listed = entries.filter(isGross);
  const known = new Set(listed.map(keyOf));
  const gross = [...listed, ...inBook.filter((one) => isGross(one) && !known.has(keyOf(one)))];
  const costs = gross.filter((one) => !isSales(one));
  const byNet = Map.groupBy(
    gross.filter(({ vatMinor }) => !vatMinor),
    ({ amountMinor, withholdingMinor }) => amountMinor - withholdingMinor,
  );
  const hasGrossWages = entries.some(({ kind, description }) => {
    const text = normalizeImportText(description);
    return kind === 'gider' && /\bbrut\b/.test(text) && OF_WAGES.test(text);
  });
  return new Set(
    entries.filter(
      (entry) =>
        entry.amountMinor > 0 &&
        !entry.vatMinor &&
        !entry.withholdingMinor &&
        (byNet.get(entry.amountMinor)?.some((one) => paysNet(entry, one)) ||
          paysWithheld(entry, costs, hasGrossWages)),
    ),
  );
}
