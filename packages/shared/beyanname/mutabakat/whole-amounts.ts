// A list may part an invoice's base, VAT or total into several columns, or hold more than the invoice in one of them. Its
// own sums and the legal rates tell which.
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { type Cell, cellText, type Row, widthOf } from '../../sheets/sheet.ts';
import type { MutabakatEslemesi } from './columns.ts';
import { classifyMutabakatHeader } from './layout.ts';
import { HIGHEST_VAT, VAT_RATES } from './read-invoice.ts';

const COMPARED_ROWS = 200;
/** Lira that an amount loses where each item of an invoice was rounded. */
const ROUNDED = 0.1;
const isNear = (a: number, b: number) => Math.abs(a - b) < ROUNDED;
const isVatOf = (vat: number, base: number) =>
  !isNear(vat, 0) && VAT_RATES.some((rate) => isNear((base * rate) / 100, vat));

/** Tenths of the VAT that a buyer pays himself, by kinds of goods and services. */
const WITHHELD_TENTHS = [2, 3, 4, 5, 7, 9, 10];
const isWithheld = (part: number, vat: number) =>
  !isNear(part, 0) && WITHHELD_TENTHS.some((tenths) => isNear((vat * tenths) / 10, part));

const numberIn = (cell: Cell) => readNumber(cell).value?.toNumber() ?? 0;

const AMOUNTS = ['matrah', 'kdv', 'toplam'] as const;
type AmountKey = (typeof AMOUNTS)[number];
type Amounts = Readonly<Record<AmountKey, number>>;

interface Correction {
  key: AmountKey;
  /** The columns that it reckons with beside those that are read. */
  columns: readonly number[];
  amountIn: (amounts: Amounts, row: Row) => number;
}

interface SampleRow extends Amounts {
  row: Row;
}

interface List {
  headings: Row;
  has: (key: AmountKey) => boolean;
  sample: readonly SampleRow[];
  /** Columns of further amounts. */
  others: readonly number[];
  /** Those of them whose headings name a total. */
  totals: readonly number[];
  /** What was withheld of the VAT. */
  withheld: number | undefined;
  discount: number | undefined;
}

type Finder = (list: List) => Correction | undefined;

const RATES_OF_TODAY = [1, 10, 20];

/** The base before its discount, where no column has the VAT: of what is left a legal rate leads to the total. */
const baseLessDiscount: Finder = ({ has, sample, totals, discount }) => {
  if (has('kdv') || !has('matrah') || !has('toplam') || discount === undefined) return undefined;
  const lowered = sample.filter(({ row }) => numberIn(row[discount]));
  const leads = (base: number, { toplam, row }: SampleRow) =>
    [toplam, ...totals.map((at) => numberIn(row[at]))].some((total) =>
      RATES_OF_TODAY.some((rate) => isNear(total, base * (1 + rate / 100))),
    );
  const isBefore = (amounts: SampleRow) =>
    !leads(amounts.matrah, amounts) &&
    leads(amounts.matrah - Math.abs(numberIn(amounts.row[discount])), amounts);
  return lowered.filter(isBefore).length * 2 > lowered.length
    ? {
        key: 'matrah',
        columns: [discount],
        amountIn: ({ matrah }, row) => matrah - Math.abs(numberIn(row[discount])),
      }
    : undefined;
};

/** Between "Vergiler Dahil" and the base lies the whole VAT, though less is payable. */
const vatWithinTotal: Finder = ({ has, sample, totals }) => {
  if (has('kdv') || !has('matrah') || !has('toplam')) return undefined;
  const column = totals.find(
    (at) =>
      sample.some(({ toplam, row }) => !isNear(numberIn(row[at]), toplam)) &&
      sample.every(({ matrah, toplam, row }) => {
        const [total, vat] = [numberIn(row[at]), numberIn(row[at]) - matrah];
        const isPart = Math.abs(vat) <= Math.abs(matrah) * HIGHEST_VAT + ROUNDED;
        return isPart && (isNear(total, toplam) || isWithheld(total - toplam, vat));
      }),
  );
  return column === undefined
    ? undefined
    : { key: 'kdv', columns: [column], amountIn: ({ matrah }, row) => numberIn(row[column]) - matrah };
};

/** "2 No.lu Beyannamede Ödenen KDV" */
const isOfBuyer = (heading: Cell) => /\b2 ?no|sorumlu/.test(normalizeImportText(heading));

/** What the buyer paid of the VAT himself may stand beside what the seller charged him. */
const vatOfBuyer: Finder = ({ headings, has, sample, others }) => {
  if (!has('matrah') || !has('kdv')) return undefined;
  const column = others.find((at) => {
    const parts = sample
      .map((amounts) => ({ ...amounts, own: numberIn(amounts.row[at]) }))
      .filter(({ own }) => own);
    return (
      parts.some(({ matrah, kdv }) => isOfBuyer(headings[at]) || !isVatOf(kdv, matrah)) &&
      parts.every(
        ({ matrah, kdv, toplam, own }) =>
          isVatOf(kdv + own, matrah) &&
          isWithheld(own, kdv + own) &&
          (!has('toplam') || isNear(matrah + kdv, toplam)),
      )
    );
  });
  return column === undefined
    ? undefined
    : { key: 'kdv', columns: [column], amountIn: ({ kdv }, row) => kdv + numberIn(row[column]) };
};

const isGross = ({ matrah, kdv, toplam }: Amounts) => isNear(matrah + kdv, toplam);

/** A total of base and VAT is more than the buyer owes where he pays a part of the VAT himself. */
const totalToPay: Finder = ({ has, sample, totals, withheld }) => {
  if (!AMOUNTS.every(has)) return undefined;
  if (
    withheld !== undefined &&
    sample.every((amounts) => !numberIn(amounts.row[withheld]) || isGross(amounts))
  )
    return {
      key: 'toplam',
      columns: [withheld],
      amountIn: ({ toplam }, row) => toplam - numberIn(row[withheld]),
    };
  const column = totals.find(
    (at) =>
      sample.some(({ toplam, row }) => !isNear(numberIn(row[at]), toplam)) &&
      sample.some(({ matrah, row }) => !isNear(numberIn(row[at]), matrah)) &&
      sample.every((amounts) => {
        const left = amounts.toplam - numberIn(amounts.row[at]);
        return isGross(amounts) && (isNear(left, 0) || isWithheld(left, amounts.kdv));
      }),
  );
  return column === undefined
    ? undefined
    : { key: 'toplam', columns: [column], amountIn: (_, row) => numberIn(row[column]) };
};

/** What is payable may hold an older debt, or lack an advance: the invoice is what its base and VAT add up to. */
const totalOfInvoice: Finder = ({ has, sample, totals }) => {
  if (!AMOUNTS.every(has)) return undefined;
  const column = totals.find(
    (at) =>
      sample.every(({ matrah, kdv, row }) => isNear(numberIn(row[at]), matrah + kdv)) &&
      sample.some(({ kdv, toplam, row }) => {
        const left = numberIn(row[at]) - toplam;
        return Math.abs(left) > 1 && !isWithheld(left, kdv);
      }),
  );
  return column === undefined
    ? undefined
    : { key: 'toplam', columns: [column], amountIn: (_, row) => numberIn(row[column]) };
};

/** Exempt sales, services or another tax may stand beside what is called the base: the VAT is reckoned of both. */
const partOfBase: Finder = ({ has, sample, others }) => {
  if (!AMOUNTS.every(has)) return undefined;
  const column = others.find((at) => {
    const parts = sample
      .map((amounts) => ({ ...amounts, part: numberIn(amounts.row[at]) }))
      .filter(({ part }) => part);
    return (
      parts.every(({ matrah, kdv, toplam, part }) => {
        const left = matrah + part + kdv - toplam;
        return isNear(left, 0) || isWithheld(left, kdv);
      }) &&
      parts.some(({ matrah, kdv, part }) =>
        kdv ? isVatOf(kdv, matrah + part) && !isVatOf(kdv, matrah) : !matrah,
      )
    );
  });
  return column === undefined
    ? undefined
    : { key: 'matrah', columns: [column], amountIn: ({ matrah }, row) => matrah + numberIn(row[column]) };
};

/** A base under a heading of its own trade: beside other taxes the total less its VAT is more than it. */
const baseOfVat: Finder = ({ has, sample, others, withheld }) => {
  if (has('matrah') || !has('kdv') || !has('toplam')) return undefined;
  const taxed = sample.filter(({ kdv }) => kdv);
  const ofTotal = ({ kdv, toplam, row }: SampleRow) => toplam - kdv + numberIn(row[withheld ?? -1]);
  if (!taxed.length) return undefined;
  if (taxed.every((amounts) => isVatOf(amounts.kdv, ofTotal(amounts))))
    return withheld === undefined
      ? undefined
      : {
          key: 'matrah',
          columns: [withheld],
          amountIn: ({ kdv, toplam }, row) => toplam - kdv + numberIn(row[withheld]),
        };
  const column = others.find((at) => taxed.every(({ kdv, row }) => isVatOf(kdv, numberIn(row[at]))));
  return column === undefined
    ? undefined
    : { key: 'matrah', columns: [column], amountIn: (_, row) => numberIn(row[column]) };
};

const FINDERS: readonly Finder[] = [
  baseLessDiscount,
  vatWithinTotal,
  vatOfBuyer,
  totalOfInvoice,
  totalToPay,
  baseOfVat,
  partOfBase,
];

/** Its amount, not its rate. */
export const DISCOUNT = /^(?!.*(%|oran|haric|dahil|sonra|matrah)).*(iskonto|indirim)/;
const WITHHELD = /^(?!.*(oran|kod|%|matrah|tur|sonra|haric|dahil)).*tevkif/;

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
    const sample = below.map((row) => ({ ...amountsOf(row), row }));
    const isShare = (column: number) =>
      WITHHELD.test(normalizeImportText(headings[column])) &&
      sample.every(({ kdv, row }) => !numberIn(row[column]) || isWithheld(numberIn(row[column]), kdv));
    const correction = find({
      headings,
      has: (key) => mapping[key] !== null || corrections.some((made) => made.key === key),
      sample,
      others,
      totals: others.filter((column) => classifyMutabakatHeader(headings[column]) === 'toplam'),
      withheld: others.find(isShare),
      discount: others.find((column) => DISCOUNT.test(normalizeImportText(headings[column]))),
    });
    if (correction) corrections.push(correction);
  }
  if (!corrections.length) return { rows, mapping, notes: [] };
  const width = widthOf(rows.slice(headerRow));
  const corrected = AMOUNTS.filter((key) => corrections.some((made) => made.key === key));
  const widened = (row: Row, at: number): Row => {
    if (at < headerRow) return row;
    const amounts = amountsOf(row);
    const cellOf = (key: AmountKey): Cell => {
      const own = corrections.filter((made) => made.key === key);
      const cell = row[mapping[key] ?? -1];
      if (at === headerRow) return cellText(cell) || key;
      // A sum may stand below some of them only.
      const isWhole = own.every(({ columns }) => columns.some((column) => cellText(row[column])));
      if (!isWhole) return cellText(row[mapping.tarih ?? -1]) ? cell : null;
      return isNear(amounts[key], numberIn(cell)) ? cell : Math.round(amounts[key] * 100) / 100;
    };
    return [...Array.from({ length: width }, (_, column) => row[column]), ...corrected.map(cellOf)];
  };
  const columns = Object.fromEntries(corrected.map((key, at) => [key, width + at]));
  const named = new Set(
    corrections.flatMap((made) => made.columns.map((column) => cellText(headings[column]))),
  );
  return {
    rows: rows.map(widened),
    mapping: { ...mapping, ...columns },
    notes: [
      `Faturaların tutarı ${Array.from(named, (name) => `“${name}”`).join(', ')} sütunuyla birlikte okundu.`,
    ],
  };
}
