// A payroll's summary has a row for all wages and one for each premium that their employer pays for them.
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { GROSS, TAX_OF_WAGES } from './names.ts';
import { LEFT_OF_GROSS, MOST_SHARES, ROUNDED } from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import {
  COST,
  EMPLOYERS,
  EXEMPT,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NO_PART,
  OF_STAMP,
  PAID_OF_NET,
  PREMIUM,
  spelt,
  TOTAL,
} from './words.ts';

const ALL_WAGES = /^(?:(?:aylik|brut|net) )*(?:ucret|maas|kazanc|hakedis)\w* toplami?$/;
const BESIDE_WAGES = /\b(?:s[gs]k|issizlik|isveren)\b/;

const amountIn = (row: Row): number =>
  row.reduce<number>((found, cell) => {
    const { value } = readNumber(cell);
    return value ? decimalToMinor(value) : found;
  }, 0);

/** A worker's, with what the minimum wage exempts of them: none of them is paid beside his wage. */
const OF_TAXES = /^(?!.*\b(?:kira|isveren)\b).*\b(?:gel(?:ir)? v\w*|g ?v|damga|d ?v)\b/;
const GROSS_OF_ALL = /^(?:toplam |aylik )?brut\b(?!.*\b(?:maliyet|isveren))/;
const NET_OF_ALL = /^(?:toplam )?(?:net\b|ele gecen|eline gecen|odenecek)/;
/** What tells of wages without being paid. */
const UNPAID =
  /\bmatrah|^kumulatif\b|\b(?:gun|personel|calisan|isci|kisi) sayisi$|^(?:toplam )?gun$|\bprime esas\b/;

interface Told {
  at: number;
  text: string;
  minor: number;
}

const OF_STAFF = /\b(?:ucret\w*|maas\w*|isveren)\b/;
/** "Net Kırtasiye" sells paper. */
const NET_WAGES =
  /^(?:toplam )?(?:net(?: (?:ucret|maas|kazanc|hakedis|oden|tutar)\w*)*(?: toplami)?|ele gecen|eline gecen|odenecek)(?: (?:ucret|maas|net|tutar)\w*)*$/;
const WITHIN_COST = [OF_TAXES, NET_WAGES, UNPAID, PREMIUM, EMPLOYERS, LOWERS_PREMIUM];

/**
 * A short summary has no more than the gross wages, what is left of them and what they cost: one thing told three times, of which the
 * last counts.
 */
function withCostAlone(sheet: SheetData, told: readonly Told[], gross?: Told): SheetData {
  const wages = gross ?? told.find(({ text }) => NET_WAGES.test(text));
  const costs = told.filter(({ text }) => COST.test(text));
  const [cost = gross, another] = costs;
  if (!wages || !cost || another || told.length < 2) return sheet;
  const others = told.filter((one) => one !== cost && one !== wages);
  const most = (wages.minor / (gross ? 1 : LEFT_OF_GROSS[1])) * (1 + MOST_SHARES);
  const isCost = cost === wages || (cost.minor > wages.minor && cost.minor <= most);
  const isWithin = ({ text, minor }: Told) =>
    minor < wages.minor &&
    (cost === wages ? NET_WAGES.test(text) : WITHIN_COST.some((one) => one.test(text)));
  const isOfStaff = told.some(({ text }) => OF_STAFF.test(text));
  if (!isCost || !isOfStaff || !others.every(isWithin)) return sheet;
  const name = cost === wages ? 'Brüt ücretler' : `${GROSS} ve işveren payı`;
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at !== cost.at) return told.some((one) => one.at === at) ? [] : row;
      return Array.from(row).with(
        row.findIndex((cell) => /\p{L}/u.test(cellText(cell))),
        name,
      );
    }),
  };
}

/**
 * A summary may also tell what was kept back of the wages, what was left of them and what all of it comes to. Its rows stand to each
 * other as a payroll's columns do: the gross wages and their employer's shares are the cost.
 */
function withSummaryProven(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const told = rows.flatMap((row, at) => {
    const text = spelt(row.find((cell) => /\p{L}/u.test(cellText(cell))));
    const minor = Math.abs(amountIn(row));
    return text && minor ? [{ at, text, minor }] : [];
  });
  const gross = told.filter(({ text }) => GROSS_OF_ALL.test(text));
  const taxes = told.filter(({ text }) => OF_TAXES.test(text));
  const nets = told.filter((one) => NET_OF_ALL.test(one.text) && !taxes.includes(one));
  const [wages, another] = gross;
  if (another) return sheet;
  if (!wages) return withCostAlone(sheet, told);
  const others = told.filter((one) => one !== wages && !nets.includes(one) && !UNPAID.test(one.text));
  const sumOf = (some: readonly { minor: number }[]) => some.reduce((sum, { minor }) => sum + minor, 0);
  const isOfEmployer = ({ text }: { text: string }) => EMPLOYERS.test(text) && !COST.test(text);
  const isSum = ({ text }: { text: string }) => COST.test(text) || TOTAL.test(text);
  const isWithheld = ({ text }: { text: string }) =>
    [INCOME_TAX, OF_STAMP, PREMIUM, PAID_OF_NET, /^bes\b/].some((one) => one.test(text));
  const parts = others.filter((one) => isWithheld(one) && !isOfEmployer(one) && !isSum(one));
  const waysOf = (some: readonly (typeof told)[number][]) =>
    subsetsOf([...some.keys()]).map((chosen) => chosen.flatMap((at) => some[at] ?? []));
  const shares = others.filter(isOfEmployer);
  const sums = others.filter(isSum);
  const isCostOfAll = sums.some(({ minor }) => Math.abs(minor - sumOf([wages, ...shares])) <= ROUNDED);
  const leavesNet = (some: typeof told) =>
    nets.some(({ minor }) => Math.abs(wages.minor - minor - sumOf(some)) <= ROUNDED);
  const kept =
    [...waysOf(parts), ...sums.map((one) => [one])].find(
      (some) => some.some(isWithheld) && leavesNet(some),
    ) ?? (shares.length && !nets.length && isCostOfAll ? parts : []);
  if (!kept.length) return withCostAlone(sheet, told, wages);
  const whole = sums.find(
    ({ text, minor }) =>
      COST.test(text) && !shares.length && minor > wages.minor && minor <= wages.minor * (1 + MOST_SHARES),
  );
  const areAdded = ({ minor }: { minor: number }) =>
    [kept, [wages, ...shares], ...waysOf([...kept, ...shares]).filter((some) => some.length > 1)].some(
      (some) => Math.abs(sumOf(some) - minor) <= ROUNDED,
    );
  // An advance leaves less to pay; "Net Kırtasiye" sells paper.
  const netsProven = nets.flatMap((net) => {
    const off = [kept, ...waysOf(parts)].find(
      (some) => Math.abs(wages.minor - net.minor - sumOf(some)) <= ROUNDED,
    );
    return off ? [net, ...off] : [];
  });
  // Tax is withheld from a rent, a fee and a marketplace's sales, too.
  const areWages = told.some(({ text }) =>
    [PREMIUM, EMPLOYERS, OF_STAMP, COST].some((one) => one.test(text)),
  );
  const within = new Set(
    [
      ...kept,
      ...netsProven,
      ...(areWages ? taxes : []),
      ...told.filter(({ text }) => UNPAID.test(text)),
      ...sums.filter((one) => one !== whole && areAdded(one)),
      ...(whole ? [wages] : []),
    ].map(({ at }) => at),
  );
  const nameOf = (at: number) => {
    if (at === whole?.at) return `${GROSS} ve işveren payı`;
    return at === wages.at && areWages ? 'Brüt ücretler' : null;
  };
  // Where one sum tells all that was kept back, the tax beside it may still have in it what the minimum wage exempts.
  const paidTaxes = kept.some(isSum) && !taxes.some(({ text }) => EXEMPT.test(text)) ? taxes : kept;
  const withheld = sumOf(
    paidTaxes.filter(({ text }) => INCOME_TAX.test(text) && !EXEMPT.test(text) && !NO_PART.test(text)),
  );
  const headerRow = rows.findLastIndex(
    (row, at) => at < (told[0]?.at ?? 0) && row.filter((cell) => cellText(cell)).length > 1,
  );
  const taxed =
    areWages && withheld > 0 && headerRow >= 0
      ? withColumns(sheet, headerRow, [
          {
            heading: TAX_OF_WAGES,
            cellOf: (row) => (row === rows[(whole ?? wages).at] ? withheld / 100 : null),
          },
        ])
      : sheet;
  return {
    ...sheet,
    rows: taxed.rows.map((row, at) => {
      const name = nameOf(at);
      if (within.has(at)) return [];
      const own = row.findIndex((cell) => /\p{L}/u.test(cellText(cell)));
      return name ? Array.from(row).with(own, name) : row;
    }),
  };
}

/** "Brüt Ücret Toplamı" adds up people, not the rows of the list, as its amount proves: it is one of them. */
export function withAllWagesNamed(given: SheetData): SheetData {
  const sheet = withSummaryProven(given);
  const { rows } = sheet;
  const names = (row: Row, pattern: RegExp) => row.some((cell) => pattern.test(normalizeImportText(cell)));
  const at = rows.findIndex((row) => names(row, ALL_WAGES) && amountIn(row));
  const isBeside = rows.some((row, index) => index !== at && names(row, BESIDE_WAGES) && amountIn(row));
  if (at < 0 || !isBeside) return sheet;
  const above = rows.slice(0, at).reduce((sum, row) => sum + amountIn(row), 0);
  if (above === amountIn(rows[at] ?? [])) return sheet;
  const named = Array.from(rows[at] ?? []).map((cell) =>
    ALL_WAGES.test(normalizeImportText(cell)) ? `Toplam ${cellText(cell).replace(/\s+\S+$/, '')}` : cell,
  );
  return { ...sheet, rows: rows.with(at, named) };
}
