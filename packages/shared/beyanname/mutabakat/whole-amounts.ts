// A list may part an invoice's base, VAT or total into several columns, or hold more than the invoice in one of them. Its
// own sums and the legal rates tell which.
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { isOfOneRate } from '../../sheets/rate-columns.ts';
import { type Cell, cellText, type Row, widthOf } from '../../sheets/sheet.ts';
import { vatRatesOn } from '../../sheets/vat-rates.ts';
import { MUTABAKAT_SUTUN_ADLARI, type MutabakatEslemesi, PAYABLE } from './columns.ts';
import { classifyMutabakatHeader } from './layout.ts';
import { dayOf, HIGHEST_VAT, vatRateOf } from './read-invoice.ts';

const COMPARED_ROWS = 200;
/** About as many as are read within one frame. */
export const ROWS_AT_ONCE = 500;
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

/** An invoice may have items of several rates: most tell whether one column is the VAT of another. */
function areTaxed(
  rows: readonly SampleRow[],
  vatIn: (amounts: SampleRow) => number,
  baseIn: (amounts: SampleRow) => number,
): boolean {
  const taxed = rows.filter((amounts) => !isNear(vatIn(amounts), 0));
  const legal = taxed.filter((amounts) => isVatOf(vatIn(amounts), baseIn(amounts), amounts));
  const isPossible = (amounts: SampleRow) =>
    Math.abs(vatIn(amounts)) < Math.abs(baseIn(amounts)) * HIGHEST_VAT + ROUNDED;
  return taxed.length > 0 && legal.length * 2 > taxed.length && taxed.every(isPossible);
}

/** Tenths of the VAT that a buyer pays himself, by kinds of goods and services. */
const WITHHELD_TENTHS = [2, 3, 4, 5, 7, 9, 10];
const isWithheld = (part: number, vat: number) =>
  !isNear(part, 0) && WITHHELD_TENTHS.some((tenths) => isNear((vat * tenths) / 10, part));
/** Whether a total is that of base and VAT, or what is left of it after a share of the VAT. */
const isOwed = (total: number, base: number, vat: number) =>
  isNear(total, base + vat) || isWithheld(base + vat - total, vat);
/** Of some items only the VAT may be withheld. */
function mayBeOwed(total: number, base: number, vat: number): boolean {
  const [least = 0, paid = 0, most = 0] = [base, total, base + vat].map(Math.abs);
  return paid > least - ROUNDED && paid < most + ROUNDED;
}

/** A share of the VAT that leaves more than the base. */
const isPartlyWithheld = ({ matrah, kdv, toplam }: Amounts) =>
  isWithheld(matrah + kdv - toplam, kdv) && !isNear(matrah, toplam);

interface Correction {
  key: AmountKey;
  /** The columns that it reckons with beside those that are read. */
  columns: readonly number[];
  amountIn: (amounts: Amounts, row: Row) => number | null;
  /** What is read in any case. */
  isPlain?: boolean;
}

const asColumn = (key: AmountKey, column: number): Correction => ({
  key,
  columns: [column],
  amountIn: (_, row) => numberIn(row[column]),
});

interface List {
  headings: Row;
  /** Its VAT is told by a rate, and follows from its base. */
  hasRates: boolean;
  has: (...keys: AmountKey[]) => boolean;
  sample: readonly SampleRow[];
  /** The column that was taken for the total. */
  total: number | null;
  /** The column that was taken for the VAT. */
  vat: number | null;
  /** Columns of further amounts. */
  others: readonly number[];
  /** Those of them whose headings name a total. */
  totals: readonly number[];
  /** What was withheld of the VAT. */
  withheld: number | undefined;
  discount: number | undefined;
}

type Finder = (list: List) => readonly Correction[];

/** Lists write what is to be taken off with the sign of the amount, or as less. */
const signOf = (rows: readonly SampleRow[], column: number, key: AmountKey): number =>
  rows.some((amounts) => numberIn(amounts.row[column]) * amounts[key] < 0) &&
  !rows.some((amounts) => numberIn(amounts.row[column]) * amounts[key] > 0)
    ? -1
    : 1;

/** An amount before its discount: only what is left of it leads to the total, with its VAT or by a legal rate. */
const amountLessDiscount: Finder = ({ has, hasRates, sample, total, others, totals, discount }) => {
  if (discount === undefined || total === null) return [];
  const isWhole = (amounts: SampleRow) =>
    isNear(amounts.matrah + amounts.kdv, amounts.toplam) &&
    (!amounts.kdv || isVatOf(amounts.kdv, amounts.matrah, amounts));
  if (has(...AMOUNTS) && sample.every(isWhole)) return [];
  const sign = signOf(sample, discount, has('matrah') ? 'matrah' : 'toplam');
  const less = (amount: number, row: Row) => amount - sign * numberIn(row[discount]);
  const leads = (base: number, sum: number, amounts: SampleRow) =>
    has('kdv') && !hasRates
      ? isOwed(sum, base, amounts.kdv)
      : isNear(base, sum) || isVatOf(sum - base, base, amounts);
  const mayLead = (base: number, sum: number, amounts: SampleRow) =>
    mayBeOwed(sum, base, has('kdv') ? amounts.kdv : base * HIGHEST_VAT);
  const isBefore = (column: number | null, sum: number) => {
    const baseIn = ({ matrah, row }: SampleRow) => (column === null ? matrah : numberIn(row[column]));
    const sumIn = ({ row }: SampleRow) => numberIn(row[sum]);
    const [whole, left] = [
      sample.filter((amounts) => leads(baseIn(amounts), sumIn(amounts), amounts)),
      sample.filter((amounts) => leads(less(baseIn(amounts), amounts.row), sumIn(amounts), amounts)),
    ];
    return (
      left.length > whole.length &&
      left.length * 2 > sample.length &&
      sample.every((amounts) => mayLead(less(baseIn(amounts), amounts.row), sumIn(amounts), amounts))
    );
  };
  const sums = [total, ...totals];
  if (has('matrah'))
    return sums.some((sum) => isBefore(null, sum))
      ? [{ key: 'matrah', columns: [discount], amountIn: ({ matrah }, row) => less(matrah, row) }]
      : [];
  // Beside the VAT a total is enough.
  for (const column of has('kdv') ? [total] : [total, ...others])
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
const vatWithinTotal: Finder = ({ headings, has, sample, total, totals }) => {
  if (has('kdv') || !has('matrah', 'toplam') || total === null) return [];
  const isWhole = (gross: number, paid: number) =>
    sample.some(({ row }) => !isNear(numberIn(row[gross]), numberIn(row[paid]))) &&
    sample.every(({ matrah, row }) => {
      const vat = numberIn(row[gross]) - matrah;
      return (
        Math.abs(vat) <= Math.abs(matrah) * HIGHEST_VAT + ROUNDED &&
        mayBeOwed(numberIn(row[paid]), matrah, vat)
      );
    }) &&
    (normalizeImportText(headings[paid]).includes(PAYABLE) ||
      sample.some(({ matrah, row }) =>
        isPartlyWithheld({ matrah, kdv: numberIn(row[gross]) - matrah, toplam: numberIn(row[paid]) }),
      ));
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

/** Per cent that are left of the VAT where a share of it was withheld. */
export const LEFT = [2, 3, 4, 5, 6, 7, 8, 12, 14, 16];

/** Where no column has the VAT, it lies between base and total, also of several rates. */
const vatBetween: Finder = ({ has, sample }) => {
  if (has('kdv') || !has('matrah', 'toplam')) return [];
  const between = ({ matrah, toplam }: Amounts) => toplam - matrah;
  const isOfSeveral = (amounts: SampleRow) =>
    !isNear(between(amounts), 0) && !isVatOf(between(amounts), amounts.matrah, amounts);
  if (!sample.some(isOfSeveral) || !areTaxed(sample, between, ({ matrah }) => matrah)) return [];
  return [
    {
      key: 'kdv',
      columns: [],
      amountIn: (amounts, row) => {
        const vat = between(amounts);
        const isLeft =
          LEFT.some((rate) => isNear((amounts.matrah * rate) / 100, vat)) ||
          row.some((cell) => typeof cell === 'string' && /tevkifat/i.test(cell));
        return isLeft && !isNear(vat, 0) ? null : vat;
      },
    },
  ];
};

/** "2 No.lu Beyannamede Ödenen KDV" */
const OF_BUYER = /\b2 ?no|sorumlu/;
/** "Beyan Edilecek KDV", "Satıcıya Ödenen KDV" */
const REST = /beyan|tahakkuk|kalan|odenen|edilmeyen|\bnet\b|\b1 ?no/;
const WITHHELD = /^(?!.*(oran|kod|%|matrah|tur|sonra|haric|dahil)).*tevkif/;

/** What the buyer paid of the VAT himself may stand beside what the seller charged him. */
const vatOfBuyer: Finder = ({ headings, has, sample, vat, others }) => {
  if (!has('matrah', 'kdv')) return [];
  const isOwn = (column: number) => {
    const heading = normalizeImportText(headings[column]);
    // The VAT of one rate may add up to a legal rate, too.
    if (!OF_BUYER.test(heading) && !WITHHELD.test(heading)) return false;
    const parts = sample.filter(({ row }) => numberIn(row[column]));
    const isLegal = (amounts: SampleRow) => isVatOf(amounts.kdv, amounts.matrah, amounts);
    const wholeIn = ({ kdv, row }: SampleRow) => kdv + numberIn(row[column]);
    const isPart = (amounts: SampleRow) =>
      Math.abs(wholeIn(amounts)) > Math.abs(amounts.kdv) &&
      Math.abs(wholeIn(amounts)) < Math.abs(amounts.matrah) * HIGHEST_VAT + ROUNDED &&
      (!has('toplam') || isNear(amounts.matrah + amounts.kdv, amounts.toplam));
    if (!parts.length || !parts.every(isPart)) return false;
    const isRest = REST.test(normalizeImportText(headings[vat ?? -1]));
    return areTaxed(parts, wholeIn, ({ matrah }) => matrah) || (isRest && !parts.some(isLegal));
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

/** The same where what is called the total may be the base: "Tutar", "İndirilecek KDV", "KKEG KDV", "Toplam". */
function baseAndPart(sample: readonly SampleRow[], others: readonly number[]): readonly Correction[] {
  if (!sample.some((amounts) => amounts.kdv && !isVatOf(amounts.kdv, amounts.toplam - amounts.kdv, amounts)))
    return [];
  for (const part of others)
    for (const other of others) {
      const wholeIn = ({ kdv, row }: SampleRow) => kdv + numberIn(row[part]);
      const otherIn = ({ row }: SampleRow) => numberIn(row[other]);
      const totalIn = ({ toplam }: SampleRow) => toplam;
      const isWay = (baseIn: (amounts: SampleRow) => number, sumIn: (amounts: SampleRow) => number) =>
        part !== other &&
        sample.every((amounts) => isNear(baseIn(amounts) + wholeIn(amounts), sumIn(amounts))) &&
        areTaxed(sample, wholeIn, baseIn);
      const vat: Correction = {
        key: 'kdv',
        columns: [part],
        amountIn: ({ kdv }, row) => kdv + numberIn(row[part]),
      };
      if (isWay(otherIn, totalIn)) return [asColumn('matrah', other), vat];
      if (isWay(totalIn, otherIn))
        return [
          { key: 'matrah', columns: [], amountIn: ({ toplam }) => toplam },
          vat,
          asColumn('toplam', other),
        ];
    }
  return [];
}

/**
 * What can't be deducted of the VAT, or what its buyer declares, may stand in a column of its own: only both are a legal
 * rate, and lead to the total.
 */
const partOfVat: Finder = ({ headings, has, sample, others }) => {
  if (has('kdv', 'toplam') && !has('matrah')) return baseAndPart(sample, others);
  if (!has('matrah', 'kdv')) return [];
  const wholeIn = (column: number) => (amounts: SampleRow) => amounts.kdv + numberIn(amounts.row[column]);
  const isPart = (column: number) =>
    sample.some((amounts) => amounts.kdv && !isVatOf(amounts.kdv, amounts.matrah, amounts)) &&
    (has('toplam')
      ? sample.every((amounts) => isNear(amounts.matrah + wholeIn(column)(amounts), amounts.toplam))
      : /\bkdv/.test(normalizeImportText(headings[column]))) &&
    areTaxed(sample, wholeIn(column), ({ matrah }) => matrah);
  const part = others.find(isPart);
  if (part === undefined) return [];
  const paid = others.find(
    (at) =>
      !has('toplam') &&
      sample.every(({ matrah, row }) => isNear(numberIn(row[at]), matrah + numberIn(row[part]))),
  );
  return [
    { key: 'kdv', columns: [part], amountIn: ({ kdv }, row) => kdv + numberIn(row[part]) },
    ...(paid === undefined ? [] : [asColumn('toplam', paid)]),
  ];
};

/** Tenths of the VAT that "9/10" says were withheld. */
export const tenthsIn = (row: Row): number =>
  Number(row.map((cell) => /^\s*(\d\d?) ?\/ ?10\s*$/.exec(cellText(cell))?.[1]).find(Boolean) ?? 0);

/** "9/10" beside amounts that add up: either the VAT is what is left of it, or the total holds more than is to be paid. */
const withheldTenths: Finder = ({ has, sample }) => {
  const withheld = sample.filter(({ kdv, row }) => kdv && tenthsIn(row));
  const addsUp = ({ matrah, kdv, toplam }: Amounts) => isNear(matrah + kdv, toplam);
  if (!has(...AMOUNTS) || !withheld.length || !withheld.every(addsUp)) return [];
  const wholeOf = (vat: number, row: Row) => (tenthsIn(row) < 10 ? vat / (1 - tenthsIn(row) / 10) : vat);
  const isWhole = (amounts: SampleRow) => isVatOf(amounts.kdv, amounts.matrah, amounts);
  if (!withheld.some(isWhole) && withheld.every((one) => isVatOf(wholeOf(one.kdv, one.row), one.matrah, one)))
    return [{ key: 'kdv', columns: [], amountIn: ({ kdv }, row) => wholeOf(kdv, row) }];
  return withheld.every(isWhole)
    ? [
        {
          key: 'toplam',
          columns: [],
          amountIn: ({ kdv, toplam }, row) => toplam - (kdv * tenthsIn(row)) / 10,
        },
      ]
    : [];
};

/** "KDV 1" beside "KDV 2": only the one of them that isn't withheld leads to the total, and both are the VAT. */
const vatBesideWithheld: Finder = ({ headings, has, sample, vat }) => {
  if (!has(...AMOUNTS) || vat === null) return [];
  const isRest = (column: number) =>
    sample.some(({ matrah, kdv, toplam }) => !isNear(matrah + kdv, toplam)) &&
    sample.every(
      ({ matrah, toplam, row }) => numberIn(row[column]) && isNear(matrah + numberIn(row[column]), toplam),
    ) &&
    areTaxed(
      sample,
      ({ kdv, row }) => kdv + numberIn(row[column]),
      ({ matrah }) => matrah,
    );
  const column = headings.findIndex((_, at) => at !== vat && isRest(at));
  return column < 0
    ? []
    : [{ key: 'kdv', columns: [column], amountIn: ({ kdv }, row) => kdv + numberIn(row[column]) }];
};

/**
 * What is payable may hold an older debt, or lack an advance, and what is called a total may be the base once more: the
 * invoice is what its base and VAT add up to.
 */
const totalOfInvoice: Finder = ({ has, sample, others, totals, withheld }) => {
  const isBase = sample.every(({ matrah, toplam }) => isNear(matrah, toplam));
  const apart = sample.filter(({ matrah, kdv, toplam }) => Math.abs(matrah + kdv - toplam) > 1);
  const isOther =
    isBase ||
    apart.some(({ matrah, kdv, toplam }) => !mayBeOwed(toplam, matrah, kdv)) ||
    (withheld !== undefined &&
      apart.some(
        ({ matrah, kdv, toplam, row }) =>
          !isNear(Math.abs(matrah + kdv - toplam), Math.abs(numberIn(row[withheld]))),
      )) ||
    (withheld === undefined &&
      others.some((at) =>
        apart.every(({ matrah, kdv, toplam, row }) =>
          isNear(matrah + kdv - toplam, Math.abs(numberIn(row[at]))),
        ),
      ));
  if (!has(...AMOUNTS) || !apart.length || !isOther) return [];
  const column = totals.find((at) =>
    sample.every(({ matrah, kdv, row }) => isNear(numberIn(row[at]), matrah + kdv)),
  );
  if (column !== undefined) return [asColumn('toplam', column)];
  const holdsOtherTax = others.some((at) =>
    sample.every(({ matrah, kdv, toplam, row }) => isNear(matrah + kdv + numberIn(row[at]), toplam)),
  );
  // "Tutar", "İndirim", "Net", "KDV"
  const isBefore =
    !holdsOtherTax &&
    apart.some(({ matrah, kdv, toplam }) => !isWithheld(matrah + kdv - toplam, kdv)) &&
    others.some((at) =>
      sample.every(({ matrah, toplam, row }) => isNear(toplam - Math.abs(numberIn(row[at])), matrah)),
    );
  // A commission, or what was sold had cost.
  const isLess = sample.every(
    ({ matrah, toplam }) => toplam !== 0 && Math.abs(toplam) < Math.abs(matrah) - ROUNDED,
  );
  return (isLess || isBefore) &&
    areTaxed(
      sample,
      ({ kdv }) => kdv,
      ({ matrah }) => matrah,
    )
    ? [{ key: 'toplam', columns: [], amountIn: ({ matrah, kdv }) => matrah + kdv }]
    : [];
};

/** A total of base and VAT is more than the buyer owes where he pays a part of the VAT himself. */
const totalToPay: Finder = ({ headings, has, sample, others, totals, withheld, discount }) => {
  if (has('matrah', 'kdv') && !has('toplam') && withheld !== undefined)
    return [
      {
        key: 'toplam',
        columns: [withheld],
        amountIn: ({ matrah, kdv }, row) =>
          matrah + kdv - Math.sign(matrah) * Math.abs(numberIn(row[withheld])),
      },
    ];
  if (!has(...AMOUNTS)) return [];
  const isGross = ({ matrah, kdv, toplam }: Amounts) => isNear(matrah + kdv, toplam);
  const sign = withheld === undefined ? 1 : signOf(sample, withheld, 'toplam');
  if (
    withheld !== undefined &&
    sample.every((amounts) => !numberIn(amounts.row[withheld]) || isGross(amounts))
  )
    return [
      {
        key: 'toplam',
        columns: [withheld],
        amountIn: ({ toplam }, row) => toplam - sign * numberIn(row[withheld]),
      },
    ];
  // Advances and guarantees that are kept back are no VAT, though they may come to as much.
  const areDeducted = (at: number) => {
    const less = ({ toplam, row }: SampleRow) => toplam - numberIn(row[at]);
    const kept = sample.filter((amounts) => !isNear(less(amounts), 0));
    const kinds = others.filter((one) => one !== at && !totals.includes(one));
    return (
      kept.some((amounts) => !isWithheld(less(amounts), amounts.kdv)) &&
      kinds.some((one, index) =>
        kinds
          .slice(index + 1)
          .some((other) =>
            kept.every((amounts) =>
              isNear(less(amounts), numberIn(amounts.row[one]) + numberIn(amounts.row[other])),
            ),
          ),
      )
    );
  };
  // Less its discount it is the base, and nobody pays what is called gross.
  const isBeforeDiscount = (at: number) =>
    /\bbrut/.test(normalizeImportText(headings[at])) ||
    (discount !== undefined &&
      sample.every(({ matrah, row }) =>
        isNear(numberIn(row[at]) - Math.abs(numberIn(row[discount])), matrah),
      ));
  const column = totals.find(
    (at) =>
      !areDeducted(at) &&
      !isBeforeDiscount(at) &&
      sample.some(({ toplam, row }) => !isNear(numberIn(row[at]), toplam)) &&
      (normalizeImportText(headings[at]).includes(PAYABLE) ||
        sample.some((amounts) => isPartlyWithheld({ ...amounts, toplam: numberIn(amounts.row[at]) }))) &&
      sample.every(
        (amounts) => isGross(amounts) && mayBeOwed(numberIn(amounts.row[at]), amounts.matrah, amounts.kdv),
      ),
  );
  return column === undefined ? [] : [asColumn('toplam', column)];
};

/** A base under a heading of its own trade: beside other taxes the total less its VAT is more than it. */
const baseOfVat: Finder = ({ has, sample, others, withheld }) => {
  // Expenses that are only passed on may be called "without VAT".
  const isOther = sample.every(
    ({ kdv, matrah }) => !kdv || Math.abs(kdv) > Math.abs(matrah) * HIGHEST_VAT + 1,
  );
  const isKnown =
    has('matrah') && !isOther && sample.some(({ kdv, matrah, toplam }) => kdv && !isNear(matrah, toplam));
  if (isKnown || !has('kdv', 'toplam')) return [];
  const vatIn = ({ kdv }: Amounts) => kdv;
  const rest = ({ kdv, toplam }: Amounts) => toplam - kdv;
  if (areTaxed(sample, vatIn, rest))
    return [{ key: 'matrah', columns: [], amountIn: rest, isPlain: !has('matrah') }];
  const withWithheld = (amounts: Amounts, row: Row) =>
    rest(amounts) + Math.abs(numberIn(row[withheld ?? -1]));
  if (withheld !== undefined && areTaxed(sample, vatIn, (amounts) => withWithheld(amounts, amounts.row)))
    return [{ key: 'matrah', columns: [withheld], amountIn: withWithheld }];
  const column = others.find((at) => areTaxed(sample, vatIn, ({ row }) => numberIn(row[at])));
  if (column !== undefined) return [asColumn('matrah', column)];
  const less = (at: number) => (amounts: Amounts, row: Row) => rest(amounts) - Math.abs(numberIn(row[at]));
  const tax = others.find((at) => areTaxed(sample, vatIn, (amounts) => less(at)(amounts, amounts.row)));
  return tax === undefined ? [] : [{ key: 'matrah', columns: [tax], amountIn: less(tax) }];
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
      parts.every(({ matrah, kdv, toplam, row }) => isOwed(toplam, matrah + numberIn(row[column]), kdv)) &&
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

/** A coupon or another deduction under a name of its own: what is left of the amount leads with its VAT to a total. */
const baseLessDeduction: Finder = ({ has, sample, total, others }) => {
  const taxed = sample.filter(({ kdv }) => kdv);
  const isTaxed = (amounts: SampleRow) => isVatOf(amounts.kdv, amounts.matrah, amounts);
  if (!has('matrah', 'kdv') || !taxed.length || taxed.filter(isTaxed).length * 2 > taxed.length) return [];
  const sums = total === null ? others : [total];
  for (const less of others) {
    const leftOf = ({ matrah }: Amounts, row: Row) => matrah - Math.abs(numberIn(row[less]));
    const isLeft = (amounts: SampleRow) => isVatOf(amounts.kdv, leftOf(amounts, amounts.row), amounts);
    if (taxed.filter(isLeft).length * 2 <= taxed.length) continue;
    const sum = sums.find(
      (at) =>
        at !== less &&
        sample.every((amounts) =>
          isNear(numberIn(amounts.row[at]), leftOf(amounts, amounts.row) + amounts.kdv),
        ),
    );
    if (sum === undefined) continue;
    const base: Correction = { key: 'matrah', columns: [less], amountIn: leftOf };
    return total === null ? [base, asColumn('toplam', sum)] : [base];
  }
  return [];
};

/** What is left of an amount after a tax that its payer withholds is no base of it; after a discount it is all. */
const baseBeforeDeduction: Finder = ({ headings, has, sample, others }) => {
  if (has('kdv') || !has('matrah', 'toplam')) return [];
  const column = others.find(
    (at) =>
      sample.some(({ row }) => numberIn(row[at])) &&
      sample.every(({ matrah, toplam, row }) => isNear(toplam - matrah, Math.abs(numberIn(row[at])))) &&
      !areTaxed(
        sample,
        ({ matrah, toplam }) => toplam - matrah,
        ({ matrah }) => matrah,
      ),
  );
  if (column === undefined) return [];
  return /iskonto|indirim|\bisk\b|promosyon|kupon/.test(normalizeImportText(headings[column]))
    ? [
        { key: 'toplam', columns: [], amountIn: ({ matrah }) => matrah },
        { key: 'matrah', columns: [], amountIn: () => null },
      ]
    : [{ key: 'matrah', columns: [], amountIn: ({ toplam }) => toplam }];
};

/**
 * Of two amounts that lie a legal VAT apart the higher is the total, whatever their headings; beside a base alone
 * "İndirilen KDV" is its VAT.
 */
const restOfBase: Finder = ({ headings, has, sample, total, others }) => {
  if (has('kdv') || has('matrah', 'toplam')) return [];
  const isNamed = has('matrah');
  const baseIn = ({ matrah, toplam }: Amounts) => (isNamed ? matrah : toplam);
  const vat = others.find(
    (at) =>
      isNamed &&
      /\bkdv/.test(normalizeImportText(headings[at])) &&
      areTaxed(sample, ({ row }) => numberIn(row[at]), baseIn),
  );
  if (vat !== undefined) return [asColumn('kdv', vat)];
  if (/dahil|oden/.test(normalizeImportText(headings[total ?? -1]))) return [];
  const above = others.find((at) =>
    areTaxed(sample, (amounts) => numberIn(amounts.row[at]) - baseIn(amounts), baseIn),
  );
  return above === undefined
    ? []
    : [{ key: 'matrah', columns: [], amountIn: baseIn, isPlain: isNamed }, asColumn('toplam', above)];
};

/** Rent without VAT of which its payer withholds income tax: "Brüt", "Stopaj", "Net". */
const totalBeforeTax: Finder = ({ headings, has, sample, others }) => {
  const tax = others.find((at) => /stopaj/.test(normalizeImportText(headings[at])));
  if (tax === undefined || !has('toplam') || has('matrah') || sample.some(({ kdv }) => kdv)) return [];
  const gross = others.find(
    (at) =>
      at !== tax &&
      sample.every(({ toplam, row }) => isNear(numberIn(row[at]) - Math.abs(numberIn(row[tax])), toplam)),
  );
  return gross === undefined ? [] : [asColumn('toplam', gross)];
};

/** "Matrah 1", "KDV 1", "Matrah 2", "KDV 2": numbered parts, whose sums make up the total. */
const numberedParts: Finder = ({ headings, has, sample }) => {
  const partsOf = (key: AmountKey) =>
    headings.flatMap((heading, column) => {
      const words = normalizeImportText(heading);
      return /\d$/.test(words) && classifyMutabakatHeader(words.replace(/ ?\d+$/, '')) === key
        ? [column]
        : [];
    });
  const [bases, taxes] = [partsOf('matrah'), partsOf('kdv')];
  const sumIn = (columns: readonly number[], row: Row) =>
    columns.reduce((sum, column) => sum + numberIn(row[column]), 0);
  const areParts =
    has('toplam') &&
    bases.length > 1 &&
    taxes.length > 1 &&
    sample.every(({ toplam, row }) => isNear(sumIn(bases, row) + sumIn(taxes, row), toplam));
  return areParts
    ? [
        { key: 'matrah', columns: bases, amountIn: (_, row) => sumIn(bases, row) },
        { key: 'kdv', columns: taxes, amountIn: (_, row) => sumIn(taxes, row) },
      ]
    : [];
};

const FINDERS: readonly Finder[] = [
  numberedParts,
  totalBeforeTax,
  restOfBase,
  baseBeforeDeduction,
  baseLessDeduction,
  amountLessDiscount,
  vatWithinTotal,
  vatBetween,
  baseOfVat,
  vatOfBuyer,
  vatBesideWithheld,
  partOfVat,
  withheldTenths,
  totalOfInvoice,
  totalToPay,
  baseWithinTotal,
  partOfBase,
];

/** What was paid of the invoice since, or is still open. */
const SETTLED = /odenen|odendi|tahsil|kalan|pesin/;
/** Its amount, not its rate. */
export const DISCOUNT = /^(?!.*(%|oran|haric|dahil|sonra|matrah|s[iu]z)).*(iskonto|indirim|\bisk\b)/;

/** The rows with their whole base, VAT and total in the columns that are read, and what was reckoned for them. */
export async function withWholeAmounts(
  rows: readonly Row[],
  headerRow: number,
  mapping: MutabakatEslemesi,
  hasRates: boolean,
  pause?: () => Promise<unknown>,
): Promise<{ rows: readonly Row[]; mapping: MutabakatEslemesi; hasRates: boolean; notes: string[] }> {
  const headings = rows[headerRow] ?? [];
  const below = rows
    .slice(headerRow + 1, headerRow + 1 + 2 * COMPARED_ROWS)
    .filter((row) => cellText(row[mapping.tarih ?? -1]) && !row.some(namesTotal))
    .slice(0, COMPARED_ROWS);
  const used = Object.values(mapping);
  const others = headings.flatMap((heading, column) =>
    !used.includes(column) &&
    cellText(heading) &&
    !isOfOneRate(heading) &&
    below.some((row) => numberIn(row[column]))
      ? [column]
      : [],
  );
  const columnFor = (names: RegExp, isSo: (column: number) => boolean = () => true) =>
    others.find((column) => names.test(normalizeImportText(headings[column])) && isSo(column));
  const ofRate: Correction = {
    isPlain: true,
    key: 'kdv',
    columns: [],
    amountIn: ({ matrah, toplam }, row) => {
      const rate = vatRateOf(row[mapping.kdv ?? -1]) ?? 0;
      return matrah ? (matrah * rate) / 100 : (toplam * rate) / (100 + rate);
    },
  };
  const corrections: Correction[] = hasRates ? [ofRate] : [];
  const amountsOf = (row: Row): Amounts & { unknown: readonly AmountKey[] } => {
    const unknown: AmountKey[] = [];
    let amounts = {
      matrah: numberIn(row[mapping.matrah ?? -1]),
      kdv: numberIn(row[mapping.kdv ?? -1]),
      toplam: numberIn(row[mapping.toplam ?? -1]),
    };
    for (const { key, amountIn } of corrections) {
      const amount = amountIn(amounts, row);
      if (amount === null) unknown.push(key);
      amounts = { ...amounts, [key]: amount ?? 0 };
    }
    return { ...amounts, unknown };
  };
  for (const find of FINDERS) {
    const sample = below.map((row) => ({
      ...amountsOf(row),
      row,
      rates: vatRatesOn(dayOf(row[mapping.tarih ?? -1])),
    }));
    const isShare = (column: number) =>
      sample.every(({ kdv, row }) => Math.abs(numberIn(row[column])) < Math.abs(kdv) + ROUNDED);
    const found = find({
      headings,
      hasRates,
      has: (...keys) =>
        keys.every((key) => mapping[key] !== null || corrections.some((made) => made.key === key)),
      sample,
      total: mapping.toplam,
      vat: mapping.kdv,
      others,
      totals: others.filter(
        (column) =>
          classifyMutabakatHeader(headings[column]) === 'toplam' &&
          !SETTLED.test(normalizeImportText(headings[column])),
      ),
      withheld: columnFor(WITHHELD, isShare),
      discount: columnFor(DISCOUNT),
    });
    corrections.push(...found);
  }
  if (hasRates && corrections.some(({ key }) => key === 'matrah')) corrections.push(ofRate);
  if (!corrections.some((made) => !made.isPlain)) return { rows, mapping, hasRates, notes: [] };
  const width = widthOf(rows.slice(headerRow));
  const corrected = AMOUNTS.filter((key) => corrections.some((made) => made.key === key));
  const widened = (row: Row, at: number): Row => {
    if (at < headerRow) return row;
    const amounts = amountsOf(row);
    const isSum = !dayOf(row[mapping.tarih ?? -1]);
    // "TOPLAM" may stand in the place of a sum.
    const isFilled = (cell: Cell) => (isSum ? readNumber(cell).value !== null : Boolean(cellText(cell)));
    const cellOf = (key: AmountKey): Cell => {
      const cell = row[mapping[key] ?? -1];
      if (at === headerRow) return cellText(cell) || MUTABAKAT_SUTUN_ADLARI[key];
      // A sum may stand below some of them only.
      const isWhole = corrections.every(
        (made) =>
          made.key !== key || !made.columns.length || made.columns.some((column) => isFilled(row[column])),
      );
      if (amounts.unknown.includes(key) || (isSum && !isFilled(cell))) return null;
      if (!isWhole) return isSum ? null : cell;
      return isNear(amounts[key], numberIn(cell)) ? cell : Math.round(amounts[key] * 100) / 100;
    };
    return [...Array.from({ length: width }, (_, column) => row[column]), ...corrected.map(cellOf)];
  };
  const whole: Row[] = [];
  for (const [at, row] of rows.entries()) {
    if (at % ROWS_AT_ONCE === 0) await pause?.();
    whole.push(widened(row, at));
  }
  const names = corrections.flatMap((made) =>
    made.columns.map((column) => `“${cellText(headings[column])}”`),
  );
  const sources = names.length
    ? `${Array.from(new Set(names)).join(', ')} sütunuyla birlikte`
    : 'öbür tutarlardan';
  const what = corrected.map((key) => MUTABAKAT_SUTUN_ADLARI[key].toLocaleLowerCase('tr')).join(', ');
  return {
    rows: whole,
    mapping: { ...mapping, ...Object.fromEntries(corrected.map((key, at) => [key, width + at])) },
    hasRates: false,
    notes: [`Faturaların ${what} bilgisi ${sources} okundu.`],
  };
}
