// What a payroll's columns are: for how many days each worker was paid, what he costs, and the income tax that was withheld
// from his wage. Their headings differ with the program that printed them; the list's own figures prove them.
import { decimalToMinor } from '../../../../money/minor.ts';
import { type JoinedHeadingRules, withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { mayNameTotal, namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { BOOK_IMPORT_DETECTION, matchColumn } from '../headings/layout.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { OF_MONTH } from '../kinds/words.ts';

/** What was withheld from wages is in them, and in none of the costs beside them (GVK md. 94/1). */
export const TAX_OF_WAGES = 'Ücret stopajı';
/** A gross wage that has its employer's shares beside it. */
export const WAGE_BESIDE_SHARES = 'Maaş gideri';
/** In the place of a heading whose amounts are within a wage or its cost: no reader takes it for more. */
export const WITHIN_WAGE = '\u00a0';
const GROSS = 'Brüt ücret';

const GROSS_WAGE =
  /^(?:aylik |toplam )?brut(?: (?:uc|ucret|maas|kazanc|hakedis)(?:i|lar|ler)?)?$|^(?:ucret|maas|kazanc)i? brut$/;
/** Beside what only employers withhold, a month's earnings are a gross wage, too. */
const EARNED = /^(?:aylik |normal |toplam )?(?:ucret|maas|kazanc|hakedis)(?:i|lar|lari)?(?: toplami)?$/;
const NET_WAGE = /^net\b|^(?:ele|eline) gecen|^oden(?:en|ecek)(?: (?:net|ucret|maas|tutar)\w*)*$/;
const WAGE = /\b(?:ucret|maas)(?:i|lar|lari|ler)?$/;
const STAFF = /^(?:personel|calisan|isci|eleman)/;
const PERSON = new RegExp(
  `${STAFF.source}|^(?:(?:adi?|isim|ismi)(?: (?:ve )?soy ?(?:adi?|isim|ismi))?|soy ?(?:adi?|isim|ismi)|sicil(?: no)?)$`,
);
/** Nobody but an employer has them beside a wage. */
const OF_EMPLOYER = /\b(?:s[gs]k|issizlik|damga|isveren)\b/;
/** Nor these beside what was paid to somebody, for whom "SGK" may have paid, too. */
const OF_WORKER = /^(?:personel|calisan|isci|eleman)|\b(?:isci|isveren|issizlik|damga|prim\w*)\b/;
const PAID_OF_NET = /\b(?:avans|icra|haciz|kesinti)/;
const EMPLOYERS = /^(?!.*\bisci\b).*\bisveren\b/;
const EMPLOYERS_PREMIUM = /^(?!.*\bisci\b).*\b(?:isveren|s[gs]k)\b/;
const COST = /\bmaliyet/;
const TOTAL = /\btoplam/;
const WHEN = /^(?:yil|gun|tarih)$/;
/** What the state pays of an employer's premiums; meals and journeys are paid by him, and taxes lowered for the worker. */
const LOWERS_PREMIUM =
  /^(?!.*\b(?:yol|yemek|ulasim|yakacak|aile|cocuk|kira|egitim|engel\w*|vergi\w*|gv|damga|stopaj)\b).*(?:\b(?:tesvik|indirim|deste[kg]|hazine|devlet)|^0?5510$)/;
/** "2 puan indirimli", "teşvik sonrası": a premium that is lowered already. */
const LOWERED = /\b(?:tesvikli|indirimli)\b|\b(?:tesvik|indirim)\w* (?:sonra|haric|dus)/;
/** When somebody was born, hired or left; nobody is paid for it. */
const DAY_OF_WORKER = /\b(?:giris|cikis|basla\w*|ayril\w*|dogum|kidem|sozlesme|kayit|sigorta|ise|isten)\b/;

const INCOME_TAX = /\b(?:gel(?:ir)? v\w*|g ?v(?: ?k)?|stopaj\w*)\b|^(?:kesilen )?vergi(?:si)?$/;
/** What lowers a worker's taxes, or is paid beside his wage. */
const EXEMPT = /\b(?:istisna\w*|muaf\w*|agi|asgari gecim)\b/;
const OF_STAMP = /\b(?:damga|d ?v)\b/;
/** Bases, sums and what other months had; no part of what was kept back. */
const NO_PART =
  /\b(?:matrah\w*|kum\w*|devreden|onceki|oran\w*|dilim\w*|toplam\w*|gun\w*|saat\w*|tesvik\w*)\b/;
const PREMIUM = /\b(?:s[gs]k|issizlik)\b/;
/** What tells of a wage's taxes and of what they were reckoned from. */
const OF_WAGE = [INCOME_TAX, OF_STAMP, EXEMPT, NO_PART, /^(?!.*\bisveren\b).*\bisci\b/];
/** It ends where a wage goes on. */
const BASE_OF_PREMIUMS = /\b(?:s[gs]k|prim)\w* matrah|\bprime esas\b|^pek\b/;
/** As a cell of days is read, in hundredths. */
const MOST_DAYS = 31_00;
const MOST_PARTS = 12;
const MOST_BESIDES = 3;
/** Premiums for old age, illness, accidents and unemployment are less than this part of a wage. */
const MOST_SHARES = 0.3;
const ROUNDED = 2;
/** What an employer pays for old age, illness and accidents (5510 md. 81), what the state may pay of it, and unemployment. */
const WHOLE_PREMIUMS = [0.205, 0.2075, 0.2175];
const LOWERED_PREMIUMS = WHOLE_PREMIUMS.flatMap((rate) => [0.02, 0.04, 0.05].map((relief) => rate - relief));
const UNEMPLOYMENT = 0.02;
const MOST_UNEMPLOYMENT = 0.03;
/** Whatever an employer pays of it is more than his worker does, and less than both together. */
const EMPLOYERS_PART = [0.153, 0.27] as const;
/** Of his wage a worker pays these himself (5510 md. 81/a, 4447 md. 49). */
const OWN_PREMIUMS = [0.14, 0.01];
/** What he and his employer pay together, with the largest relief and without any; less is a pensioner's. */
const PREMIUMS_OF_BOTH = [0.324, 0.39] as const;
/** Of a gross wage this is left, whatever its taxes. */
const LEFT_OF_GROSS = [0.85, 0.55] as const;
export const EMPLOYERS_SHARE = 'SGK işveren payı gideri';

interface Payroll {
  headerRow: number;
  texts: readonly string[];
  /** The rows of workers. */
  below: readonly Row[];
  /** Columns of amounts. */
  amounts: readonly number[];
  /** Columns of names; where rows are months, other costs may stand beside the wages. */
  people: readonly number[];
  /** Whether it is sure that an employer wrote it; a fee has a gross and a net amount, too. */
  isOfStaff: boolean;
  /** Whether a column is called so. */
  is(column: number, ...names: readonly RegExp[]): boolean;
  /** What each row has in a column, in kuruş. */
  valuesIn(column: number): Kurus;
}

type Kurus = readonly number[];

/** "SGK İşv. Payı (%21,75)" in the words that all payrolls have in common. */
function spelt(heading: Cell | undefined): string {
  const text = cellText(heading).replace(/\(?% ?\d+(?:[.,]\d+)? ?\)?|\(?\d+(?:[.,]\d+)? ?%\)?/g, ' ');
  return (normalizeImportText(text) || normalizeImportText(heading))
    .replace(/\bisv\b/, 'isveren')
    .replace(/\b(?:iss|issz|isz)\b/, 'issizlik')
    .replace(/\bssk\b/, 'sgk');
}

function payrollIn(rows: readonly Row[]): Payroll | null {
  const isHeadings = (row: Row) => {
    const texts = row.map(spelt);
    const names = (pattern: RegExp) => texts.some((text) => pattern.test(text));
    const isWage =
      names(GROSS_WAGE) || names(WAGE) || ((names(EARNED) || names(NET_WAGE)) && names(OF_EMPLOYER));
    // A lawyer's fees have their VAT.
    const isFee = names(/\bkdv\b/);
    return (
      texts.filter(Boolean).length > 2 && isWage && [OF_MONTH, PERSON, OF_EMPLOYER].some(names) && !isFee
    );
  };
  // Groups may stand above the headings.
  const headerRow = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex((row, at) => {
    const below = rows[at + 1] ?? [];
    return isHeadings(row) && (!isHeadings(below) || below.some((cell) => readNumber(cell).value));
  });
  if (headerRow < 0) return null;
  const texts = Array.from(rows[headerRow] ?? [], spelt);
  const isWage = (text: string) => [GROSS_WAGE, WAGE, EARNED, NET_WAGE].some((one) => one.test(text));
  const below = rows
    .slice(headerRow + 1)
    .filter(
      (row) =>
        !row.some(namesTotal) &&
        texts.some((text, column) => isWage(text) && readNumber(row[column] ?? null).value),
    );
  const isCount = (text: string) =>
    WHEN.test(text) || OF_MONTH.test(text) || matchColumn(text, true) === 'documentNo';
  const amounts = texts.flatMap((text, column) =>
    text && !isCount(text) && holdsAmounts(below, column) ? [column] : [],
  );
  const people = [...texts.keys()].filter(
    (column) => PERSON.test(texts[column] ?? '') && !amounts.includes(column),
  );
  const titles = rows.slice(0, headerRow).flat();
  const isOfStaff =
    people.some((column) => STAFF.test(texts[column] ?? '')) ||
    texts.some((text) => /\b(?:isci|isveren)\b/.test(text)) ||
    (people.length > 0 && texts.some((text) => OF_EMPLOYER.test(text))) ||
    titles.some((title) => /\b(?:bordro|puantaj)/.test(normalizeImportText(title)));
  const values = new Map<number, Kurus>();
  const payroll: Payroll = {
    headerRow,
    texts,
    below,
    amounts,
    people,
    isOfStaff,
    is: (column, ...names) => names.some((one) => one.test(texts[column] ?? '')),
    valuesIn(column) {
      const known = values.get(column) ?? below.map((row) => decimalToMinor(numberIn(row, column)));
      values.set(column, known);
      return known;
    },
  };
  if (!below.length) return null;
  return { ...payroll, isOfStaff: isOfStaff || (people.length > 0 && provesEmployer(payroll)) };
}

/** Whether a column may have what an employer pays for his workers. */
export const mayBeEmployersPart = (rows: readonly Row[], heading: string): boolean =>
  [EMPLOYERS_PREMIUM, PREMIUM, COST].some((one) => one.test(spelt(heading))) &&
  payrollIn(rows)?.isOfStaff === true;

/** Whether a total exceeds each gross wage by just what an employer pays for it. */
function provesEmployer({ amounts, is, valuesIn }: Payroll): boolean {
  const rates = [...WHOLE_PREMIUMS, ...LOWERED_PREMIUMS].map((rate) => 1 + rate + UNEMPLOYMENT);
  const wages = amounts.filter((column) => is(column, GROSS_WAGE, EARNED));
  return amounts.some(
    (total) =>
      is(total, COST, TOTAL) &&
      wages.some((gross) =>
        valuesIn(total).every((value, row) => isPartOf(value, valuesIn(gross)[row] ?? 0, rates)),
      ),
  );
}

/** Whether an amount is one of these parts of a wage. */
const isPartOf = (value: number, wage: number, rates: readonly number[]): boolean =>
  rates.some((rate) => Math.abs(value - wage * rate) <= ROUNDED);

/** Whether "Gün" is for how many days a wage was paid; of fees and daily costs it is the day of the month. */
function areDaysWorked({ texts, people, isOfStaff }: Payroll, days: number): boolean {
  const names = (...patterns: RegExp[]) => texts.some((text) => patterns.some((one) => one.test(text)));
  if (names(OF_MONTH)) return true;
  return people.some((column) => column < days)
    ? isOfStaff || names(GROSS_WAGE, NET_WAGE, /\bmaas/)
    : people.length > 0 && names(OF_EMPLOYER);
}

interface KeptBack {
  gross: number;
  net: number;
  parts: readonly number[];
  /** Paid beside the gross wage. */
  besides: readonly number[];
}

/** The gross wage and what was kept back of it, where that leaves the net one in every row. */
function keptBack({ amounts, is, valuesIn }: Payroll): KeptBack | null {
  const are = (...names: RegExp[]) => amounts.filter((column) => is(column, ...names));
  const wages = [...new Set([...are(GROSS_WAGE), ...are(EARNED)])];
  const nets = are(NET_WAGE).filter((column) => !is(column, INCOME_TAX));
  const others = [...wages, ...nets, ...are(EMPLOYERS, COST, NO_PART)];
  const all = amounts
    .filter((column) => !others.includes(column) && valuesIn(column).some(Boolean))
    .slice(0, MOST_PARTS);
  // An advance is paid of a net wage, too.
  const taxes = all.filter((column) => is(column, INCOME_TAX));
  const ofEmployer = taxes.length ? taxes : are(OF_EMPLOYER);
  // Compensation for a dismissal, or for journeys, may come on top of the gross wage.
  const maybeBesides = all.filter(
    (column) => !is(column, ...OF_WAGE, OF_EMPLOYER, PAID_OF_NET, LOWERS_PREMIUM),
  );
  for (const besides of subsetsOf(maybeBesides.slice(0, MOST_BESIDES))) {
    const parts = all.filter((column) => !besides.includes(column));
    const pairs = wages.flatMap((gross) =>
      nets.map((net) => {
        const paid = [gross, ...besides];
        const left = valuesIn(net);
        const kept = left.map(
          (value, row) => paid.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0) - value,
        );
        return { gross, net, kept };
      }),
    );
    const signed = parts.map((column) =>
      valuesIn(column).map((value) => (is(column, EXEMPT) ? -Math.abs(value) : value)),
    );
    for (let chosen = 2 ** parts.length - 1; chosen > 0; chosen -= 1) {
      const isChosen = (_: unknown, at: number) => Math.floor(chosen / 2 ** at) % 2 === 1;
      const some = parts.filter(isChosen);
      if (!some.some((column) => ofEmployer.includes(column))) continue;
      const values = signed.filter(isChosen);
      const found = pairs.find(({ kept }) =>
        kept.every((value, row) => {
          const sum = values.reduce((all, one) => all + (one[row] ?? 0), 0);
          return Math.abs(value - sum) <= ROUNDED;
        }),
      );
      if (found) return { gross: found.gross, net: found.net, parts: some, besides };
    }
  }
  return null;
}

/** Where no worker is named, a month's row may have other costs, too, and what was sold. */
const isAmongOthers = ({ people, is }: Payroll, columns: readonly number[]): boolean =>
  !people.length &&
  !columns.every((column) => is(column, ...OF_WAGE, GROSS_WAGE, EARNED, NET_WAGE, PREMIUM, EMPLOYERS, COST));

/** The income tax that was withheld from each wage; null where the list doesn't tell which of its amounts that is. */
function withheldTax(payroll: Payroll, kept: KeptBack | null, ofBoth: readonly number[] = []): Kurus | null {
  const { amounts, below, is, valuesIn } = payroll;
  const sumOf = (columns: readonly number[]): Kurus =>
    below.map((_, row) => columns.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0));
  const among = kept?.parts ?? amounts.filter((column) => !is(column, NO_PART));
  const taxes = among.filter((column) => is(column, INCOME_TAX) && !is(column, EXEMPT, OF_STAMP));
  const exempt = among.filter((column) => is(column, EXEMPT));
  if (!taxes.length) return null;
  if (kept) {
    const ofTax = exempt.filter((column) => !is(column, OF_STAMP));
    // "Asgari ücret istisnası" alone may be that of both taxes.
    const isOfBoth =
      ofTax.length === exempt.length &&
      !ofTax.some((column) => is(column, INCOME_TAX)) &&
      among.some((column) => is(column, OF_STAMP));
    if (ofTax.length && isOfBoth) return null;
    const lowered = sumOf(ofTax);
    return sumOf(taxes).map((tax, row) => tax - Math.abs(lowered[row] ?? 0));
  }
  const [tax, another] = taxes;
  if (tax === undefined || another !== undefined || exempt.length || isAmongOthers(payroll, among))
    return null;
  // A tax before its exemption is more than what was kept back.
  const [gross, net = -1] = [GROSS_WAGE, NET_WAGE].map((one) => amounts.find((column) => is(column, one)));
  const premiums = amounts.filter(
    (column) => !ofBoth.includes(column) && is(column, PREMIUM) && !is(column, /\bisveren\b/, NO_PART),
  );
  const least = sumOf([tax, ...premiums]);
  const isWithin =
    gross !== undefined &&
    valuesIn(gross).every((value, row) => (least[row] ?? 0) <= value - (valuesIn(net)[row] ?? 0) + ROUNDED);
  return isWithin ? valuesIn(tax) : null;
}

/** The column that has a gross wage and some of those beside it added up, where these are what `isFit` says. */
function totalOf(
  { amounts, is, valuesIn }: Payroll,
  gross: number,
  isFit: (total: number, parts: readonly number[]) => boolean,
): number | undefined {
  const others = amounts.filter((column) => column !== gross);
  const isSum = (total: number) =>
    others.some((_, from) => {
      const sums = [...valuesIn(gross)];
      return others.slice(from).some((column, length, run) => {
        if (column === total) return false;
        const isLess = is(column, LOWERS_PREMIUM);
        for (const [row, value] of valuesIn(column).entries())
          sums[row] = (sums[row] ?? 0) + (isLess ? -Math.abs(value) : value);
        return (
          valuesIn(total).every((value, row) => value === sums[row]) && isFit(total, run.slice(0, length + 1))
        );
      });
    });
  return others.find((column) => is(column, COST, TOTAL) && isSum(column));
}

/** Overtime, travel and meals are a part of the gross wage where a total has them with it (GVK md. 61). */
function earnedIn(payroll: Payroll, gross: number): number {
  const { people, is, valuesIn } = payroll;
  // In a month's row other costs may stand beside the wages.
  const isPaidBeside = (total: number, parts: readonly number[]) =>
    people.length > 0 &&
    !is(total, COST) &&
    parts.some((column) => valuesIn(column).some(Boolean)) &&
    !parts.some((column) => is(column, ...OF_WAGE, OF_EMPLOYER, NET_WAGE, LOWERS_PREMIUM));
  return totalOf(payroll, gross, isPaidBeside) ?? gross;
}

/**
 * What a worker costs: his gross wage, in which his own shares and taxes are, and what his employer pays besides. −1 where no
 * column has it.
 */
function costIn(payroll: Payroll, gross: number): number {
  const { amounts, people, is, valuesIn } = payroll;
  const others = amounts.filter((column) => column !== gross);
  const areOfWages = (parts: readonly number[]) =>
    people.length > 0 || parts.every((column) => is(column, OF_EMPLOYER, LOWERS_PREMIUM));
  // With what both sides pay, a total has the worker's part twice.
  const ofEmployer = premiumsOfBoth(payroll, gross) ? EMPLOYERS : EMPLOYERS_PREMIUM;
  const proven = totalOf(
    payroll,
    gross,
    (total, parts) =>
      is(total, COST) || (areOfWages(parts) && parts.some((column) => is(column, ofEmployer))),
  );
  if (proven !== undefined) return proven;
  // Its heading says so, and it exceeds the wage by no more than an employer's shares.
  const [named = -1, another] = others.filter((column) => is(column, COST));
  const isCost = valuesIn(named).every((value, row) => {
    const wage = valuesIn(gross)[row] ?? 0;
    return value >= wage && value <= wage * (1 + MOST_SHARES);
  });
  return another === undefined && isCost ? named : -1;
}

interface EmployersPart {
  columns: readonly number[];
  values: Kurus;
  /** What the state pays of the premiums in the columns, taken off `values` (5510 md. 81/ı). */
  relief: Kurus;
}

/** What an employer pays beside a gross wage (GVK md. 40/1-2); null where neither headings nor figures tell it. */
function employersPart(payroll: Payroll, gross: number, kept: KeptBack | null): EmployersPart | null {
  const { amounts, below, is, valuesIn } = payroll;
  const wages = valuesIn(gross);
  const sumOf = (columns: readonly number[]): Kurus =>
    below.map((_, row) => columns.reduce((sum, column) => sum + Math.abs(valuesIn(column)[row] ?? 0), 0));
  const others = amounts.filter((column) => column !== gross && !kept?.parts.includes(column));
  const reliefs = reliefsIn(payroll).filter((column) => others.includes(column));
  // "SGK" alone may be anybody's.
  const unnamed = others.filter(
    (column) =>
      is(column, PREMIUM) && !is(column, EMPLOYERS, /\bisci\b/, NO_PART) && !reliefs.includes(column),
  );
  const [least, most] = EMPLOYERS_PART;
  const isOfEmployer = sumOf(unnamed).every((value, row) => {
    const part = value / (wages[row] || 1);
    return !value || (part > least && part < most);
  });
  const named = others.filter(
    (column) => is(column, EMPLOYERS) && !is(column, COST) && !reliefs.includes(column),
  );
  // His worker pays half as much for unemployment.
  const ofUnemployment = unnamed.filter((column) =>
    valuesIn(column).every((value, row) => isPartOf(value, wages[row] ?? 0, [UNEMPLOYMENT])),
  );
  const alone = isOfEmployer ? unnamed : [];
  const premiums = named.length ? [...named, ...ofUnemployment] : alone;
  const isAbove = (column: number) =>
    valuesIn(column).some((value, row) => value && value >= (wages[row] ?? 0));
  if (!sumOf(premiums).some(Boolean) || premiums.some(isAbove)) return null;
  // "İşveren toplamı" and "Ödenecek SGK işveren" have others in them.
  const isMadeOf = (column: number, rest: readonly number[]) =>
    subsetsOf([...rest, ...reliefs]).some(
      (some) =>
        some.some((one) => rest.includes(one)) &&
        (some.length > 1 || is(column, TOTAL)) &&
        valuesIn(column).every(
          (value, row) =>
            value ===
            some.reduce((sum, one) => {
              const part = Math.abs(valuesIn(one)[row] ?? 0);
              return reliefs.includes(one) ? sum - part : sum + part;
            }, 0),
        ),
    );
  const shares = premiums.reduceRight((left, column) => {
    const rest = left.filter((one) => one !== column);
    return isMadeOf(column, rest) ? rest : left;
  }, premiums);
  const whole = sumOf(shares);
  const isUnemployment = (column: number) =>
    valuesIn(column).every((value, row) => value <= (wages[row] ?? 0) * MOST_UNEMPLOYMENT);
  const base = amounts.find((column) => is(column, BASE_OF_PREMIUMS));
  const isApart = shares.length > 1;
  const premium = sumOf(shares.filter((column) => !isApart || !isUnemployment(column)));
  const within = reliefsWithin(payroll, valuesIn(base ?? gross), premium, reliefs, isApart);
  if (!within) return null;
  const relief = sumOf(within);
  return { columns: shares, values: whole.map((value, row) => value - (relief[row] ?? 0)), relief };
}

/** All ways to choose some of a few columns, none first. */
const subsetsOf = (columns: readonly number[]): number[][] =>
  Array.from({ length: 2 ** Math.min(columns.length, MOST_PARTS) }, (_, chosen) =>
    columns.filter((_column, at) => Math.floor(chosen / 2 ** at) % 2 === 1),
  );

/** What the state pays of an employer's premiums. */
const reliefsIn = ({ amounts, is, valuesIn }: Payroll): readonly number[] =>
  amounts.filter(
    (column) => is(column, LOWERS_PREMIUM) && !is(column, LOWERED, COST) && valuesIn(column).some(Boolean),
  );

/** The reliefs that an employer's premiums still have in them, as their rates prove; null where these don't. */
function reliefsWithin(
  { valuesIn }: Payroll,
  wages: Kurus,
  premium: Kurus,
  reliefs: readonly number[],
  isApart: boolean,
): readonly number[] | null {
  if (!reliefs.length) return reliefs;
  const takenOff = (rates: readonly number[]) =>
    subsetsOf(reliefs).find((taken) =>
      premium.some((value, row) => {
        const whole = taken.reduce((sum, column) => sum + Math.abs(valuesIn(column)[row] ?? 0), value);
        return value && isPartOf(whole, wages[row] ?? 0, rates);
      }),
    );
  // One column may have the premium for unemployment in it.
  const either = (rates: readonly number[]) => {
    const [alone, together] = [0, UNEMPLOYMENT].map((more) =>
      more && isApart ? undefined : takenOff(rates.map((rate) => rate + more)),
    );
    return alone && together && alone.length !== together.length ? null : (alone ?? together);
  };
  const whole = either(WHOLE_PREMIUMS);
  const taken = whole === undefined ? either(LOWERED_PREMIUMS) : whole;
  return taken ? reliefs.filter((column) => !taken.includes(column)) : null;
}

/**
 * The premiums that a worker and his employer pay together, and the employer's part of them: his own list has only what he
 * transfers. The worker's part is in his gross wage.
 */
function premiumsOfBoth(payroll: Payroll, gross: number) {
  const { amounts, below, is, valuesIn } = payroll;
  const reliefs = reliefsIn(payroll);
  const columns = amounts.filter(
    (one) => is(one, PREMIUM) && one !== gross && !is(one, EMPLOYERS, /\bmatrah/) && !reliefs.includes(one),
  );
  const wages = valuesIn(gross);
  const premiums = below.map((_, row) =>
    columns.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0),
  );
  const [least, most] = PREMIUMS_OF_BOTH;
  const areOfBoth = premiums.every((premium, row) => {
    const wage = wages[row] ?? 0;
    return !premium || (premium >= wage * least && premium <= wage * most);
  });
  if (!areOfBoth || !premiums.some(Boolean)) return null;
  const ofEmployer = premiums.map((premium, row) =>
    premium ? OWN_PREMIUMS.reduce((rest, rate) => rest - Math.round((wages[row] ?? 0) * rate), premium) : 0,
  );
  const within = reliefsWithin(payroll, wages, ofEmployer, reliefs, false);
  const lowered = within?.reduce(
    (rest, column) => rest.map((value, row) => value - Math.abs(valuesIn(column)[row] ?? 0)),
    ofEmployer,
  );
  return lowered ? { columns, ofEmployer: lowered } : null;
}

/**
 * Whether a column beside people's names has what was left of their wages, as the premiums for them prove: of the fees for
 * patients, who come on many days, the state pays other parts.
 */
function areLeftOfWages({ texts, below, people, is, valuesIn }: Payroll, wage: number): boolean {
  const [premium = -1, another] = [...texts.keys()].filter((column) => is(column, PREMIUM));
  const day = texts.findIndex((text) => /\btarih/.test(text));
  const days = new Set(below.map((row) => cellText(row[day] ?? null)));
  if (!people.length || premium < 0 || another !== undefined || days.size > 1) return false;
  const [least, most] = [0, 1].map((at) => (PREMIUMS_OF_BOTH[at] ?? 0) / (LEFT_OF_GROSS[at] ?? 1));
  const premiums = valuesIn(premium);
  return (
    premiums.some(Boolean) &&
    valuesIn(wage).every((value, row) => {
      const part = (premiums[row] ?? 0) / value;
      return !part || (part >= (least ?? 0) && part <= (most ?? 0));
    })
  );
}

const fieldOf = (heading: Cell) => {
  const text = spelt(heading);
  return [EMPLOYERS, GROSS_WAGE, EARNED, NET_WAGE, ...OF_WAGE, PERSON].find((one) => one.test(text));
};

/** "Kazanç" above "Brüt Ücret" tells nothing, "Damga" above "Vergisi" does. */
const withTitle = (title: string, own: string): string => {
  const both = `${title} ${own}`;
  return !fieldOf(both) && fieldOf(own) ? own : both;
};

/** "SGK" may stand once above "İşçi" and "İşveren", or these above "SGK". */
const JOINED: JoinedHeadingRules = {
  fieldOf,
  nameOf: (group, own) =>
    [PERSON, GROSS_WAGE, NET_WAGE, INCOME_TAX, COST, WHEN].some((one) => one.test(normalizeImportText(own)))
      ? own
      : withTitle(group, own),
  nameOfOne: withTitle,
  detect: (rows) => {
    const payroll = payrollIn(rows);
    return payroll?.isOfStaff ? payroll : null;
  },
};

/**
 * Without a gross wage the net one is a cost beside its premium, and so are the taxes that were withheld from it (GVK md. 40/1-2).
 */
function withNetWagesNamed(sheet: SheetData, payroll: Payroll): SheetData {
  const { headerRow, texts, amounts, people, isOfStaff, is, valuesIn } = payroll;
  const told = amounts.filter((column) => is(column, NET_WAGE) && !is(column, INCOME_TAX, PREMIUM, COST));
  const nets = told.length
    ? told
    : amounts.filter((column) => is(column, EARNED) && areLeftOfWages(payroll, column));
  const isAbove = (column: number, other: number) =>
    valuesIn(other).every((value, row) => value <= (valuesIn(column)[row] ?? 0));
  const net = nets.find((column) => nets.every((other) => isAbove(column, other))) ?? -1;
  const premiums = amounts.filter((column) => is(column, PREMIUM) && !is(column, /\bmatrah/));
  // Of a patient's fee the state may have paid a part.
  const areWages =
    is(net, /\bmaas/) ||
    (isOfStaff && (texts.some((text) => OF_WORKER.test(text)) || areLeftOfWages(payroll, net)));
  const sumIn = (columns: readonly number[], row: number) =>
    columns.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0);
  const isSumOf = (column: number, others: readonly number[]) =>
    others.length > 0 && valuesIn(column).every((value, row) => value === sumIn(others, row));
  // With its premiums and taxes a net wage is the whole cost.
  const ofWage = people.length ? amounts.filter((column) => is(column, PREMIUM, INCOME_TAX, OF_STAMP)) : [];
  const [incomeTax = -1, otherTax] = ofWage.filter((column) => is(column, INCOME_TAX));
  const cost = amounts.find(
    (column) =>
      is(column, COST, TOTAL) &&
      !ofWage.includes(column) &&
      subsetsOf(ofWage).some((some) => some.includes(incomeTax) && isSumOf(column, [net, ...some])),
  );
  if (net >= 0 && cost !== undefined && otherTax === undefined) {
    const headings = Array.from(sheet.rows[headerRow] ?? []).map((heading, column) => {
      if (column === cost) return 'Tutar';
      if (column === incomeTax) return TAX_OF_WAGES;
      return nets.includes(column) || ofWage.includes(column) ? WITHIN_WAGE : heading;
    });
    const named = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
    return withCostNamed(named, headerRow, `${GROSS} ve işveren payı`);
  }
  const isOpen = amounts.some(
    (column) => !nets.includes(column) && is(column, GROSS_WAGE, EARNED, COST, /^(?:genel )?toplam\b/),
  );
  if (net < 0 || !areWages || !premiums.length || isOpen) return sheet;
  // "SGK toplamı" has both shares, and a premium what the state pays of it.
  const reliefs = amounts.filter((column) => is(column, LOWERS_PREMIUM));
  const transferred = [...new Set([...premiums, ...reliefs])];
  const whole = premiums.find((column) =>
    isSumOf(column, transferred.toSpliced(transferred.indexOf(column), 1)),
  );
  // An advance is paid of the net wage, as what was left to pay proves; else the user is asked.
  const advances = amounts.filter((column) => is(column, PAID_OF_NET));
  const isLeft = nets.some((left) => left !== net && isSumOf(net, [left, ...advances]));
  // What was paid by bank and in cash, or as a bonus, makes the wage.
  const others = amounts.filter((column) => column !== net && !is(column, PREMIUM, ...OF_WAGE));
  const parts = subsetsOf(people.length ? others : []).find((some) => some.length > 1 && isSumOf(net, some));
  const headings = Array.from(sheet.rows[headerRow] ?? []).map((heading, column) => {
    if (column === net) return WAGE_BESIDE_SHARES;
    if (parts?.includes(column)) return WITHIN_WAGE;
    if (nets.includes(column) || column === whole || is(column, /\bmatrah/)) return WITHIN_WAGE;
    if (advances.includes(column)) return isLeft ? WITHIN_WAGE : '';
    if (reliefs.includes(column)) return whole === undefined ? '' : WITHIN_WAGE;
    if (!premiums.includes(column)) return heading;
    return premiums.length === 1 ? 'SGK primi gideri' : `${cellText(heading)} gideri`;
  });
  const named = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
  // Where no worker is named, a tax may be the owner's.
  const taxes = people.length
    ? amounts.filter((column) => is(column, INCOME_TAX, OF_STAMP) && !is(column, NO_PART))
    : [];
  const [tax, another] = taxes.filter((column) => !is(column, OF_STAMP));
  if (!taxes.length || another !== undefined || amounts.some((column) => is(column, EXEMPT))) return named;
  const taxed = headings.map((heading, column) => {
    if (column === tax) return TAX_OF_WAGES;
    return column === net || taxes.includes(column) ? WITHIN_WAGE : heading;
  });
  const wageIn = (row: Row) =>
    [net, ...taxes].reduce((sum, column) => sum + decimalToMinor(numberIn(row, column)), 0) / 100;
  return withColumns({ ...sheet, rows: sheet.rows.with(headerRow, taxed) }, headerRow, [
    { heading: WAGE_BESIDE_SHARES, cellOf: (row) => (row.some(cellText) ? wageIn(row) : null) },
  ]);
}

/** A sum below the workers is named as a total, whatever stands beside it: no reader takes it for one more of them. */
function withSumNamed(sheet: SheetData): SheetData {
  const payroll = payrollIn(sheet.rows);
  const [name, ...more] = payroll?.people ?? [];
  if (!payroll || name === undefined) return sheet;
  const wages = payroll.amounts.filter((column) =>
    payroll.is(column, GROSS_WAGE, EARNED, NET_WAGE, COST, TOTAL),
  );
  const isNamed = (row: Row) => [name, ...more].some((column) => /\p{L}{2}/u.test(cellText(row[column])));
  const minorIn = (row: Row, column: number) => decimalToMinor(numberIn(row, column));
  const isWorded = (row: Row) =>
    !isNamed(row) ||
    row.some(mayNameTotal) ||
    /^\d* ?(?:kisi|personel|calisan|isci|genel)?$/.test(normalizeImportText(row[name]));
  const days = payroll.texts.indexOf('gun');
  const taxes = payroll.amounts.filter((column) => payroll.is(column, INCOME_TAX));
  const counted = (row: Row) => [...payroll.amounts, days].filter((column) => minorIn(row, column));
  let above: Row[] = [];
  const all: Row[] = [];
  const rows = sheet.rows.map((row, at) => {
    // Rates below the headings are no amounts.
    if (at > payroll.headerRow && row.every((cell) => /^$|%/.test(cellText(cell)))) return [];
    if (at <= payroll.headerRow || !payroll.below.includes(row)) return row;
    const filled = wages.filter((column) => minorIn(row, column));
    const addsUp = (some: readonly Row[], columns: readonly number[]) =>
      some.length > 0 &&
      columns.every((column) => {
        const sum = some.reduce((all, one) => all + minorIn(one, column), 0);
        return Math.abs(sum - minorIn(row, column)) <= ROUNDED * some.length;
      });
    // One worker may earn as much as two others, but neither works for two months nor pays just their taxes: each has an exemption.
    const isBeyondOne = minorIn(row, days) > MOST_DAYS || taxes.some((column) => minorIn(row, column));
    const isSumOf = (some: readonly Row[]) =>
      isWorded(row) ? addsUp(some, filled) : isBeyondOne && some.length > 1 && addsUp(some, counted(row));
    if (!filled.length || ![above, all].some(isSumOf)) {
      above.push(row);
      all.push(row);
      return row;
    }
    above = [];
    return Array.from(row).with(name, 'TOPLAM');
  });
  return { ...sheet, rows };
}

/** A payroll in the words by which a book's lists are read. */
export function withPayrollNamed(given: SheetData): SheetData {
  const sheet = withSumNamed(withJoinedHeadings(given, JOINED));
  const payroll = payrollIn(sheet.rows);
  if (!payroll) return sheet;
  const { headerRow, texts, below, amounts, people, isOfStaff, is, valuesIn } = payroll;
  const days = texts.indexOf('gun');
  const isOfWorker = (column: number) =>
    isOfStaff &&
    people.length > 0 &&
    !people.includes(column) &&
    is(column, DAY_OF_WORKER) &&
    below.some((row) => readDate(row[column])) &&
    below.every((row) => !cellText(row[column]) || readDate(row[column]));
  const headings = Array.from<Cell>(sheet.rows[headerRow] ?? []).map((heading, column) =>
    isOfWorker(column) ? WITHIN_WAGE : heading,
  );
  if (days >= 0 && areDaysWorked(payroll, days)) headings[days] = 'Gün sayısı';
  const dated = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
  const kept = isOfStaff ? keptBack(payroll) : null;
  const wage = kept?.gross ?? amounts.find((column) => is(column, GROSS_WAGE)) ?? -1;
  if (wage < 0) return withNetWagesNamed(dated, payroll);
  const gross = kept ? wage : earnedIn(payroll, wage);
  const besides = kept?.besides ?? [];
  const part = employersPart(payroll, gross, kept);
  const wholeWage = below.map((_, row) =>
    [gross, ...besides].reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0),
  );
  const isSumOf = (column: number, ...parts: readonly Kurus[]) =>
    valuesIn(column).every(
      (value, row) => value === parts.reduce((sum, values) => sum + (values[row] ?? 0), 0),
    );
  const isWhole = (column: number) => part !== null && isSumOf(column, wholeWage, part.values);
  const told = amounts.find((column) => is(column, COST, TOTAL) && isWhole(column)) ?? costIn(payroll, gross);
  // A total may have in it what the state pays, or lack what was paid beside the wage.
  const isOther =
    part !== null &&
    !isWhole(told) &&
    [wholeWage, valuesIn(gross)].some((wages) =>
      [[], [part.relief]].some((relief) => isSumOf(told, wages, part.values, ...relief)),
    );
  const total = isOther ? -1 : told;
  const isAbove = (column: number) =>
    valuesIn(column).some((value, row) => value && value >= (wholeWage[row] ?? 0));
  const isOpen =
    told < 0 &&
    amounts.some(
      (column) => column !== gross && (is(column, COST) || (is(column, TOTAL) && isAbove(column))),
    );
  const ownPart = total < 0 && !isOpen ? part : null;
  const shares = ownPart?.columns ?? [];
  // A month's gross fees may have a premium of any size beside them.
  const areWages = isOfStaff || is(wage, WAGE);
  const ofBoth = areWages && total < 0 && !shares.length ? premiumsOfBoth(payroll, gross) : null;
  const isTold = total >= 0 || shares.length > 0 || ofBoth !== null;
  if (!isTold && (!isOfStaff || isAmongOthers(payroll, amounts))) return dated;
  const tax = isOfStaff ? withheldTax(payroll, kept, ofBoth?.columns) : null;
  const isTax = (column: number) => valuesIn(column).every((value, row) => value === tax?.[row]);
  const ofTax = amounts.findLast((column) => is(column, INCOME_TAX) && isTax(column)) ?? -1;
  const isAtMost = (column: number, most: number) =>
    valuesIn(column).every((value, row) => value <= (valuesIn(most)[row] ?? 0));
  // A premium counts by its own heading where that is plain, and nothing is taken off it.
  const isPlain = (column: number) =>
    normalizeImportText(headings[column]) === texts[column] &&
    !is(column, LOWERED, /\d/) &&
    !shares.some((other) => other !== column && texts[other] === texts[column]);
  const isSummed = ownPart !== null && (ownPart.relief.some(Boolean) || !shares.every(isPlain));
  // All else that a payroll tells is in its wages, or was paid out of them.
  const isWithin = (column: number) => {
    if (!tax && is(column, INCOME_TAX)) return false;
    if ([kept?.parts, ofBoth?.columns, shares, besides].some((some) => some?.includes(column))) return true;
    if (is(column, EMPLOYERS, COST, LOWERS_PREMIUM)) return isTold;
    if (is(column, NET_WAGE)) return isAtMost(column, kept?.net ?? -1);
    if (is(column, GROSS_WAGE, EARNED)) return kept !== null || isAtMost(column, gross);
    return is(column, ...OF_WAGE);
  };
  // "Personel", or "Ad" and "Soyad": two workers may earn as much.
  const isUnnamed = people.length > 0 && !texts.some((text) => matchColumn(text, true) === 'counterparty');
  const ofWage = isTold ? WAGE_BESIDE_SHARES : GROSS;
  const named = headings.map((heading, column) => {
    if (column === ofTax) return TAX_OF_WAGES;
    if (column === total) return 'Tutar';
    if (shares.includes(column) && !isSummed) return `${cellText(heading)} gideri`;
    if (column === gross && total < 0) return besides.length ? WITHIN_WAGE : ofWage;
    if (!amounts.includes(column)) return isUnnamed && people.includes(column) ? '' : heading;
    if (isWithin(column)) return WITHIN_WAGE;
    return isTold && people.length ? '' : heading;
  });
  const sumOf = (values: Kurus) => values.reduce((sum, value) => sum + value, 0);
  const isTotal = (row: Row) =>
    row.some(namesTotal) && decimalToMinor(numberIn(row, gross)) === sumOf(valuesIn(gross));
  const adds = (heading: string, values: Kurus) => {
    const ofRow = new Map(below.map((row, at) => [row, (values[at] ?? 0) / 100]));
    return [{ heading, cellOf: (row: Row) => (isTotal(row) ? sumOf(values) / 100 : ofRow.get(row)) }];
  };
  const nameIn = (row: Row) =>
    people
      .map((column) => cellText(row[column]))
      .join(' ')
      .trim();
  const taxed = withColumns({ ...sheet, rows: sheet.rows.with(headerRow, named) }, headerRow, [
    ...(isUnnamed ? [{ heading: 'Adı Soyadı', cellOf: nameIn }] : []),
    ...(total < 0 && besides.length ? adds(ofWage, wholeWage) : []),
    ...(ofBoth ? adds(EMPLOYERS_SHARE, ofBoth.ofEmployer) : []),
    ...(isSummed ? adds(EMPLOYERS_SHARE, ownPart.values) : []),
    ...(tax && ofTax < 0 ? adds(TAX_OF_WAGES, tax) : []),
  ]);
  if (total >= 0) return withCostNamed(taxed, headerRow, `${GROSS} ve işveren payı`);
  // Whoever is asked about the employer's shares loads them by themselves.
  const isAlone = people.length > 0 && !isTold && !amounts.some((column) => is(column, EMPLOYERS, COST));
  return isAlone ? withCostNamed(taxed, headerRow, GROSS) : taxed;
}

/** A cash book has its payments in other words: a payroll's own tell what they are a part of. */
function withCostNamed(sheet: SheetData, headerRow: number, name: string): SheetData {
  const { rows } = sheet;
  const own = (rows[headerRow] ?? []).findIndex((cell) => normalizeImportText(cell).startsWith('aciklama'));
  const textOf = (row: Row) => [cellText(row[own]), name].filter(Boolean).join(' · ');
  if (own < 0)
    return withColumns(sheet, headerRow, [
      { heading: 'Açıklama', cellOf: (row) => (row.some(cellText) ? textOf(row) : null) },
    ]);
  return {
    ...sheet,
    rows: rows.map((row, at) =>
      at > headerRow && row.some(cellText) ? Array.from(row).with(own, textOf(row)) : row,
    ),
  };
}
