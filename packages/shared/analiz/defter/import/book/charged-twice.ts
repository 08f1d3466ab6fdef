// What a marketplace keeps of the sales is a cost in its list of orders, and once more by its invoice.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';

/** What was kept of a month's sales by one name, with its VAT. */
export interface KeptCharge {
  month: string;
  description: string;
  sumMinor: number;
  /** What was sold on the same rows. */
  soldMinor: number;
}

type Cost = Pick<
  ImportedEntry,
  'entryDate' | 'kind' | 'documentNo' | 'counterparty' | 'description' | 'amountMinor' | 'vatMinor'
>;

const COMMISSION = /\bkomisyon/;
const KEPT = /\b(?:komisyon|kargo|kesinti|(?:hizmet|platform|islem) (?:bedel|ucret))/;
/** Banks charge no VAT, and no invoice of theirs comes. */
const OF_BANK = /\b(?:pos|banka\w*|kart\w*|kredi\w*)\b/;
/** A bank keeps less of card sales than any marketplace of its orders. */
const LEAST_SHARE = 0.04;
/** Orders are rounded one by one, an invoice as a whole. */
const ROUNDING_MINOR = 100;
const MOST_NAMED = 3;

const wholeOf = ({ amountMinor, vatMinor }: Cost): number => amountMinor + vatMinor;
const isOfBank = ({ name, sumMinor, soldMinor }: KeptCharge & { name: string }): boolean =>
  OF_BANK.test(name) || (COMMISSION.test(name) && sumMinor < soldMinor * LEAST_SHARE);
const isCost = ({ kind, amountMinor }: Cost): boolean => amountMinor > 0 && SPENDING_KINDS.includes(kind);
const sumOf = (charges: readonly KeptCharge[]) => charges.reduce((sum, { sumMinor }) => sum + sumMinor, 0);

/** A list of orders names neither a document nor a seller for what was kept of them, and has it beside what was sold. */
function keptCharges(entries: readonly ImportedEntry[]): (KeptCharge & { entry: ImportedEntry })[] {
  const sold = new Map<number, number>();
  for (const { kind, rowNo, amountMinor } of entries)
    if (SALES_KINDS.includes(kind)) sold.set(rowNo, (sold.get(rowNo) ?? 0) + amountMinor);
  return entries
    .filter((entry) => isCost(entry) && !entry.documentNo && !entry.counterparty && sold.has(entry.rowNo))
    .map((entry) => ({
      entry,
      month: monthOf(entry.entryDate),
      description: entry.description,
      sumMinor: wholeOf(entry),
      soldMinor: sold.get(entry.rowNo) ?? 0,
    }));
}

/** The invoices that bill what was kept: they say so, or they come to the same as a month's charges. */
function invoicesOf<Charge extends KeptCharge, Invoice extends Cost>(
  charges: readonly Charge[],
  entries: readonly Invoice[],
): { names: string; invoices: Invoice[]; kept: Charge[] } | null {
  const kept = charges
    .map((charge) => ({ ...charge, name: normalizeImportText(charge.description) }))
    .filter((charge) => KEPT.test(charge.name) && !isOfBank(charge));
  const byMonth = Map.groupBy(kept, ({ month }) => month);
  // Every marketplace keeps a commission: freight alone is what a shop paid itself.
  const keptIn = (month: string) => {
    const charged = byMonth.get(month) ?? [];
    return charged.some(({ name }) => COMMISSION.test(name)) ? charged : [];
  };
  const billed = entries.filter((entry) => isCost(entry) && entry.vatMinor > 0 && entry.counterparty);
  const months = new Set<string>();
  const invoices = [
    ...Map.groupBy(billed, ({ entryDate, counterparty }) => `${monthOf(entryDate)} ${counterparty}`).values(),
  ].flatMap((ofSeller) => {
    const month = monthOf(ofSeller[0]?.entryDate ?? '');
    const own = keptIn(month);
    const before = keptIn(addMonths(month, -1));
    const sums = [own, ...Map.groupBy(own, ({ name }) => name).values()].map(sumOf).filter(Boolean);
    const isSum = (minor: number) => sums.some((sum) => Math.abs(sum - minor) <= ROUNDING_MINOR);
    const isAll = isSum(ofSeller.reduce((sum, invoice) => sum + wholeOf(invoice), 0));
    const most = sumOf([...own, ...before]);
    const found = ofSeller.filter((invoice) => {
      const { counterparty, description } = invoice;
      const text = normalizeImportText(`${counterparty} ${description}`);
      // A greengrocer buys from a "Sebze Komisyon Ltd.".
      const isTold =
        description !== counterparty &&
        COMMISSION.test(normalizeImportText(description)) &&
        !OF_BANK.test(text);
      return isAll || isSum(wholeOf(invoice)) || (isTold && wholeOf(invoice) <= most);
    });
    if (found.length) for (const charge of own.length ? own : before) months.add(charge.month);
    return found;
  });
  return invoices.length
    ? {
        names: [...new Set(invoices.map(({ description }) => `“${description}”`))]
          .slice(0, MOST_NAMED)
          .join(', '),
        invoices,
        kept: kept.filter(({ month }) => months.has(month)),
      }
    : null;
}

/** What was kept of a month's sales, all of it or by one name, that an invoice in the book or all of a seller's come to. */
export function chargesBilled(
  entries: readonly ImportedEntry[],
  invoicesInBook: readonly Cost[],
): ImportedEntry[] {
  const { kept = [], invoices = [] } = invoicesOf(keptCharges(entries), invoicesInBook) ?? {};
  const sumsIn = (month: string) => {
    const own = invoices.filter(({ entryDate }) => monthOf(entryDate) === month);
    const ofSellers = [...Map.groupBy(own, ({ counterparty }) => counterparty).values()];
    return [...own.map((invoice) => [invoice]), ...ofSellers, own].map((some) =>
      some.reduce((sum, invoice) => sum + wholeOf(invoice), 0),
    );
  };
  return [...Map.groupBy(kept, ({ month }) => month)].flatMap(([month, own]) => {
    const billed = [...sumsIn(month), ...sumsIn(addMonths(month, 1))];
    const isBilled = (some: readonly KeptCharge[]) =>
      billed.some((minor) => Math.abs(minor - sumOf(some)) <= ROUNDING_MINOR);
    const named = [...Map.groupBy(own, ({ description }) => description).values()];
    return (isBilled(own) ? own : named.filter(isBilled).flat()).map(({ entry }) => entry);
  });
}

/** Asks about a list of orders beside the marketplace's invoices, whichever the book got first. */
export function chargedTwice(
  entries: readonly ImportedEntry[],
  chargesInBook: readonly KeptCharge[],
  invoicesInBook: readonly Cost[],
): Doubt[] {
  const tell = (charges: readonly KeptCharge[], where: string, names: string) =>
    `Satıştan kesilen giderler (toplam ${formatMoneyMinor(sumMinor([sumOf(charges)]))}) ${where} görünüyor: ${names}. İkisi aynıysa iki kez sayılır`;
  const billedNow = invoicesOf(chargesInBook, entries);
  const billedBefore = invoicesOf(keptCharges(entries), invoicesInBook);
  return [
    ...whetherToTake(
      billedNow?.invoices ?? [],
      () =>
        `${tell(billedNow?.kept ?? [], 'defterde, faturası bu listede', billedNow?.names ?? '')}. Faturanın KDV’sini indirmek için onu alıp kesinti kayıtlarını Kayıtlar sekmesinde iptal edin; kesinti kayıtları kalacaksa fatura eklenmez.`,
    ),
    ...whetherToTake(
      billedBefore?.kept.map(({ entry }) => entry) ?? [],
      () => `${tell(billedBefore?.kept ?? [], 'bu listede, faturası defterde', billedBefore?.names ?? '')}.`,
    ),
  ];
}
