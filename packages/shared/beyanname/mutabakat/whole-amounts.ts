// A list may part an invoice's base, VAT or total into several columns, or hold more than the invoice in one of them. Its
// own sums and the legal rates tell which.
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { type Cell, cellText, type Row, widthOf } from '../../sheets/sheet.ts';
import { MUTABAKAT_SUTUN_ADLARI, type MutabakatEslemesi } from './columns.ts';
import { classifyMutabakatHeader } from './layout.ts';
import { dayOf, HIGHEST_VAT, vatRatesOn } from './read-invoice.ts';

const COMPARED_ROWS = 200;
/** Lira that an amount loses where each item of an invoice was rounded. */
const ROUNDED = 0.1;
const isNear = (a: number, b: number) => Math.abs(a - b) < ROUNDED;
const numberIn = (cell: Cell) => readNumber(cell).value?.toNumber() ?? 0;

const AMOUNTS = ['matrah', 'kdv', 'toplam'] as const;
type AmountKey = (typeof AMOUNTS)[number];
type Amounts = Readonly<Record<AmountKey, number>>;

interface SampleRow extends Amounts {
  row: Row;
  /** Of VAT on its day. */
  rates: readonly number[];
}

const isVatOf = (vat: number, base: number, { rates }: Pick<SampleRow, 'rates'>) =>
  !isNear(vat, 0) && rates.some((rate) => isNear((base * rate) / 100, vat));

/** Tenths of the VAT that a buyer pays himself, by kinds of goods and services. */
const WITHHELD_TENTHS = [2, 3, 4, 5, 7, 9, 10];
const isWithheld = (part: number, vat: number) =>
  !isNear(part, 0) && WITHHELD_TENTHS.some((tenths) => isNear((vat * tenths) / 10, part));
/** Whether a total is that of base and VAT, or what is payable of it. */
const isPayable = (total: number, base: number, vat: number) =>
  isNear(total, base + vat) || isWithheld(base + vat - total, vat);

interface Correction {
  key: AmountKey;
  /** The columns that it reckons with beside those that are read. */
  columns: readonly number[];
  amountIn: (amounts: Amounts, row: Row) => number;
}

const asColumn = (key: AmountKey, column: number): Correction => ({
  key,
  columns: [column],
  amountIn: (_, row) => numberIn(row[column]),
});

interface List {
  headings: Row;
  has: (...keys: AmountKey[]) => boolean;
  sample: readonly SampleRow[];
  /** The column that was taken for the total. */
  total: number | null;
  /** Columns of further amounts. */
  others: readonly number[];
  /** Those of them whose headings name a total. */
  totals: readonly number[];
  /** What was withheld of the VAT. */
  withheld: number | undefined;
  discount: number | undefined;
}

type Finder = (list: List) => readonly Correction[];

/** An amount before its discount: only what is left of it leads to the total, with its VAT or by a legal rate. */
const amountLessDiscount: Finder = ({ has, sample, total, others, totals, discount }) => {
  if (discount === undefined || total === null || (has('kdv') && !has('matrah'))) return [];
  const lowered = sample.filter(({ row }) => numberIn(row[discount]));
  const leads = (base: number, sum: number, amounts: SampleRow) =>
    has('kdv') ? isPayable(sum, base, amounts.kdv) : isNear(base, sum) || isVatOf(sum - base, base, amounts);
  const less = (amount: number, row: Row) => amount - Math.sign(amount) * Math.abs(numberIn(row[discount]));
  const isBefore = (column: number | null, sum: number) => {
    const baseIn = ({ matrah, row }: SampleRow) => (column === null ? matrah : numberIn(row[column]));
    const sumIn = ({ row }: SampleRow) => numberIn(row[sum]);
    return (
      lowered.some((amounts) => !leads(baseIn(amounts), sumIn(amounts), amounts)) &&
      sample.every((amounts) => leads(less(baseIn(amounts), amounts.row), sumIn(amounts), amounts))
    );
  };
  const sums = has('kdv') ? [total] : [total, ...totals];
  if (has('matrah'))
    return sums.some((sum) => isBefore(null, sum))
      ? [{ key: 'matrah', columns: [discount], amountIn: ({ matrah }, row) => less(matrah, row) }]
      : [];
  for (const column of [total, ...others])
    for (const sum of sums)
      if (column !== sum && isBefore(column, sum))
        return [
          {
            key: 'matrah',
            columns: [column, discount],
            amountIn: (_, row) => less(numberIn(row[column]), row),
          },
          ...(column === total ? [asColumn('toplam', sum)] : []),
        ];
  return [];
};

/** Between "Vergiler Dahil" and the base lies the whole VAT, though less is payable. */
const vatWithinTotal: Finder = ({ has, sample, total, totals }) => {
  if (has('kdv') || !has('matrah', 'toplam') || total === null) return [];
  const isWhole = (gross: number, paid: number) =>
    sample.some(({ row }) => !isNear(numberIn(row[gross]), numberIn(row[paid]))) &&
    sample.every(({ matrah, row }) => {
      const vat = numberIn(row[gross]) - matrah;
      return (
        Math.abs(vat) <= Math.abs(matrah) * HIGHEST_VAT + ROUNDED &&
        isPayable(numberIn(row[paid]), matrah, vat)
      );
    });
  const vatIn = (gross: number): Correction => ({
    key: 'kdv',
    columns: [gross],
    amountIn: ({ matrah }, row) => numberIn(row[gross]) - matrah,
  });
  const gross = totals.find((column) => isWhole(column, total));
  if (gross !== undefined) return [vatIn(gross)];
  const paid = totals.find((column) => isWhole(total, column));
  return paid === undefined ? [] : [vatIn(total), asColumn('toplam', paid)];
};

/** "2 No.lu Beyannamede Ödenen KDV" */
const OF_BUYER = /\b2 ?no|sorumlu/;
const WITHHELD = /^(?!.*(oran|kod|%|matrah|tur|sonra|haric|dahil)).*tevkif/;

/** What the buyer paid of the VAT himself may stand beside what the seller charged him. */
const vatOfBuyer: Finder = ({ headings, has, sample, others }) => {
  if (!has('matrah', 'kdv')) return [];
  const isOwn = (column: number) => {
    const heading = normalizeImportText(headings[column]);
    const isNamed = OF_BUYER.test(heading) || WITHHELD.test(heading);
    const parts = sample.filter(({ row }) => numberIn(row[column]));
    return (
      parts.some((amounts) => isNamed || !isVatOf(amounts.kdv, amounts.matrah, amounts)) &&
      parts.every((amounts) => {
        const { matrah, kdv, toplam, row } = amounts;
        const own = numberIn(row[column]);
        return (
          isVatOf(kdv + own, matrah, amounts) &&
          isWithheld(own, kdv + own) &&
          (!has('toplam') || isNear(matrah + kdv, toplam))
        );
      })
    );
  };
  return others
    .filter(isOwn)
    .slice(0, 1)
    .map((column) => ({
      key: 'kdv',
      columns: [column],
      amountIn: ({ kdv }, row) => kdv + numberIn(row[column]),
    }));
};

/** What is payable may hold an older debt, or lack an advance: the invoice is what its base and VAT add up to. */
const totalOfInvoice: Finder = ({ has, sample, totals }) => {
  const column = totals.find(
    (at) =>
      sample.every(({ matrah, kdv, row }) => isNear(numberIn(row[at]), matrah + kdv)) &&
      sample.some(
        ({ matrah, kdv, toplam }) => Math.abs(matrah + kdv - toplam) > 1 && !isPayable(toplam, matrah, kdv),
      ),
  );
  return column === undefined || !has(...AMOUNTS) ? [] : [asColumn('toplam', column)];
};

/** A total of base and VAT is more than the buyer owes where he pays a part of the VAT himself. */
const totalToPay: Finder = ({ has, sample, totals, withheld }) => {
  if (!has(...AMOUNTS)) return [];
  const isGross = ({ matrah, kdv, toplam }: Amounts) => isNear(matrah + kdv, toplam);
  if (
    withheld !== undefined &&
    sample.every((amounts) => !numberIn(amounts.row[withheld]) || isGross(amounts))
  )
    return [
      {
        key: 'toplam',
        columns: [withheld],
        amountIn: ({ toplam }, row) => toplam - numberIn(row[withheld]),
      },
    ];
  const column = totals.find(
    (at) =>
      sample.some(({ toplam, row }) => !isNear(numberIn(row[at]), toplam)) &&
      sample.some(({ matrah, row }) => !isNear(numberIn(row[at]), matrah)) &&
      sample.every(
        (amounts) => isGross(amounts) && isPayable(numberIn(amounts.row[at]), amounts.matrah, amounts.kdv),
      ),
  );
  return column === undefined ? [] : [asColumn('toplam', column)];
};

/** A base under a heading of its own trade: beside other taxes the total less its VAT is more than it. */
const baseOfVat: Finder = ({ has, sample, others, withheld }) => {
  const taxed = sample.filter(({ kdv }) => kdv);
  const isKnown = has('matrah') && taxed.some(({ matrah, toplam }) => !isNear(matrah, toplam));
  if (isKnown || !has('kdv', 'toplam') || !taxed.length) return [];
  const withinTotal = ({ kdv, toplam }: Amounts, row: Row) => toplam - kdv + numberIn(row[withheld ?? -1]);
  if (taxed.every((amounts) => isVatOf(amounts.kdv, withinTotal(amounts, amounts.row), amounts)))
    return withheld === undefined ? [] : [{ key: 'matrah', columns: [withheld], amountIn: withinTotal }];
  const column = others.find((at) =>
    taxed.every((amounts) => isVatOf(amounts.kdv, numberIn(amounts.row[at]), amounts)),
  );
  return column === undefined ? [] : [asColumn('matrah', column)];
};

/** A base before a discount of which only the rate is told, or that lacks another tax: of what is left is the VAT. */
const baseWithinTotal: Finder = ({ has, sample }) => {
  const taxed = sample.filter(({ kdv }) => kdv);
  return has(...AMOUNTS) &&
    taxed.some((amounts) => !isVatOf(amounts.kdv, amounts.matrah, amounts)) &&
    taxed.every((amounts) => isVatOf(amounts.kdv, amounts.toplam - amounts.kdv, amounts))
    ? [{ key: 'matrah', columns: [], amountIn: ({ kdv, toplam }) => toplam - kdv }]
    : [];
};

const EXEMPT = /istisna|muaf|(kdv|vergi) ?siz/;

/** Exempt sales, services or another tax may stand beside what is called the base: the VAT is reckoned of both. */
const partOfBase: Finder = ({ headings, has, sample, others }) => {
  if (!has(...AMOUNTS)) return [];
  const isPart = (column: number) => {
    const isExempt = EXEMPT.test(normalizeImportText(headings[column]));
    const parts = sample.filter(({ row }) => numberIn(row[column]));
    return (
      parts.every(({ matrah, kdv, toplam, row }) => isPayable(toplam, matrah + numberIn(row[column]), kdv)) &&
      parts.some((amounts) => {
        const { matrah, kdv, row } = amounts;
        if (isExempt || !kdv) return isExempt || !matrah;
        return isVatOf(kdv, matrah + numberIn(row[column]), amounts) && !isVatOf(kdv, matrah, amounts);
      })
    );
  };
  return others
    .filter(isPart)
    .slice(0, 1)
    .map((column) => ({
      key: 'matrah',
      columns: [column],
      amountIn: ({ matrah }, row) => matrah + numberIn(row[column]),
    }));
};

const FINDERS: readonly Finder[] = [
  amountLessDiscount,
  vatWithinTotal,
  vatOfBuyer,
  totalOfInvoice,
  totalToPay,
  baseOfVat,
  baseWithinTotal,
  partOfBase,
];

/** Its amount, not its rate. */
export const DISCOUNT = /^(?!.*(%|oran|haric|dahil|sonra|matrah|s[iu]z)).*(iskonto|indirim)/;

/** The rows with their whole base, VAT and total in the columns that are read, and what was reckoned for them. */
export function withWholeAmounts(
  rows: readonly Row[],
  headerRow: number,
  mapping: MutabakatEslemesi,
): { rows: readonly Row[]; mapping: MutabakatEslemesi; notes: string[] } {
  const headings = rows[headerRow] ?? [];
  const below = rows
    .slice(headerRow + 1)
    .filter((row) => cellText(row[mapping.tarih ?? -1]) && !row.some(namesTotal))
    .slice(0, COMPARED_ROWS);
  const used = Object.values(mapping);
  const others = headings.flatMap((heading, column) =>
    !used.includes(column) && cellText(heading) && below.some((row) => numberIn(row[column])) ? [column] : [],
  );
  const columnFor = (names: RegExp, isSo: (column: number) => boolean = () => true) =>
    others.find((column) => names.test(normalizeImportText(headings[column])) && isSo(column));
  const corrections: Correction[] = [];
  const amountsOf = (row: Row): Amounts => {
    let amounts: Amounts = {
      matrah: numberIn(row[mapping.matrah ?? -1]),
      kdv: numberIn(row[mapping.kdv ?? -1]),
      toplam: numberIn(row[mapping.toplam ?? -1]),
    };
    for (const { key, amountIn } of corrections) amounts = { ...amounts, [key]: amountIn(amounts, row) };
    return amounts;
  };
  for (const find of FINDERS) {
    const sample = below.map((row) => ({
      ...amountsOf(row),
      row,
      rates: vatRatesOn(dayOf(row[mapping.tarih ?? -1])),
    }));
    const isShare = (column: number) =>
      sample.every(({ kdv, row }) => !numberIn(row[column]) || isWithheld(numberIn(row[column]), kdv));
    const found = find({
      headings,
      has: (...keys) =>
        keys.every((key) => mapping[key] !== null || corrections.some((made) => made.key === key)),
      sample,
      total: mapping.toplam,
      others,
      totals: others.filter((column) => classifyMutabakatHeader(headings[column]) === 'toplam'),
      withheld: columnFor(WITHHELD, isShare),
      discount: columnFor(DISCOUNT),
    });
    corrections.push(...found);
  }
  if (!corrections.length) return { rows, mapping, notes: [] };
  const width = widthOf(rows.slice(headerRow));
  const corrected = AMOUNTS.filter((key) => corrections.some((made) => made.key === key));
  const widened = (row: Row, at: number): Row => {
    if (at < headerRow) return row;
    const amounts = amountsOf(row);
    const cellOf = (key: AmountKey): Cell => {
      const cell = row[mapping[key] ?? -1];
      if (at === headerRow) return cellText(cell) || MUTABAKAT_SUTUN_ADLARI[key];
      // A sum may stand below some of them only.
      const isWhole = corrections.every(
        (made) =>
          made.key !== key || !made.columns.length || made.columns.some((column) => cellText(row[column])),
      );
      if (!isWhole) return cellText(row[mapping.tarih ?? -1]) ? cell : null;
      return isNear(amounts[key], numberIn(cell)) ? cell : Math.round(amounts[key] * 100) / 100;
    };
    return [...Array.from({ length: width }, (_, column) => row[column]), ...corrected.map(cellOf)];
  };
  const names = corrections.flatMap((made) =>
    made.columns.map((column) => `“${cellText(headings[column])}”`),
  );
  const sources = names.length
    ? `${Array.from(new Set(names)).join(', ')} sütunuyla birlikte`
    : 'toplam ve KDV’den';
  const what = corrected.map((key) => MUTABAKAT_SUTUN_ADLARI[key].toLocaleLowerCase('tr')).join(', ');
  return {
    rows: rows.map(widened),
    mapping: { ...mapping, ...Object.fromEntries(corrected.map((key, at) => [key, width + at])) },
    notes: [`Faturaların ${what} bilgisi ${sources} okundu.`],
  };
}
