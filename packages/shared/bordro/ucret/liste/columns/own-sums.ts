// A payroll list tells itself what it withholds and pays. Whoever's wage was read so that it comes to something else is
// named: no way to misread a list stays silent.
import { ZERO } from '../../../../money/decimal.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { listeMetni } from '../../../../rapor/degerlendirme/items.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import type { PayrollField, PayrollResult } from '../../results.ts';
import { namesExtra } from './extras.ts';
import { namesIndemnity } from './headings.ts';
import { minorIn } from './table.ts';
import { monthBaseColumns } from './tax-base.ts';
import {
  HELD_BACK,
  mayBeNetOf,
  namesDeduction,
  namesPremium,
  namesPremiumBase,
  namesUnemployment,
  STAMP,
  TAX,
} from './withheld.ts';

const NET =
  /^((odenecek |toplam )?net|(ele|eline) gecen|odenecek|banka (odeme|odenen|odenecek))( (ucret|maas|odenen|odenecek|odeme|kazanc|tutar|toplam|hak edilen|istihkak|net|ele gecen))*$/;
/** Paid on top of the net pay without tax. */
const FREE_OF_TAX = /^(harcirah|yolluk)\b/;

/** What a column may hold, the likeliest first. */
type Sums = readonly ((of: (field: PayrollField) => number) => number)[];

const SUMS = {
  unemployment: [
    (of) => of('unemploymentEmployee'),
    (of) => of('unemploymentEmployer'),
    (of) => of('unemploymentEmployee') + of('unemploymentEmployer'),
    // "SGK + İşsizlik"
    (of) => of('sgkEmployee') + of('unemploymentEmployee'),
    (of) => of('sgkEmployer') + of('unemploymentEmployer'),
  ],
  premium: [
    (of) => of('sgkEmployee'),
    (of) => of('sgkEmployee') + of('unemploymentEmployee'),
    (of) => of('sgkEmployer'),
    (of) => of('sgkEmployee') + of('sgkEmployer'),
    (of) => of('sgkEmployee') + of('unemploymentEmployee') + of('sgkEmployer') + of('unemploymentEmployer'),
  ],
  // The employer bears what the lower bound adds.
  premiumBase: [(of) => Math.min(of('pek'), of('grossTotal')), (of) => of('pek'), (of) => of('grossTotal')],
  // Under "Matrah" alone may stand that of the premiums.
  taxBase: [(of) => of('taxBase'), (of) => Math.min(of('pek'), of('grossTotal'))],
  stamp: [(of) => of('payableStamp'), (of) => of('stampDuty')],
  tax: [(of) => of('payableTax'), (of) => of('computedTax')],
  net: [(of) => of('net')],
} satisfies Record<string, Sums>;
type Kind = keyof typeof SUMS;

/** Programs round the bounds of a premium base by the day or by the month. */
export const TOLERATED_MINOR = 20;
/** A list in whole lira has rounded both the wage and what is left of it. */
const TOLERATED_OF_WHOLE_LIRA = 150;

const NAMES_SHOWN = 3;

export interface Read {
  name: string;
  /** More than one where his month stands in parts. */
  rows: readonly Row[];
  payroll: PayrollResult | null;
}

export interface OwnSums {
  /** How many of its cells have another amount, and whose. */
  doubts: number;
  doubted: ReadonlySet<Read>;
  /** Of them, those where less is paid out than was calculated: a levy or an advance may be held back without a column. */
  short: number;
  /** Of them, those beside the net pay. */
  besideNet: number;
  /** How many have less than was calculated, which only an unknown tax base could explain. */
  unexplained: number;
  /** Those whose wages must have been read wrongly. */
  notes: string[];
}

/** `bonuses` are the columns that were read as paid. */
function kindsOf(headings: readonly string[], bonuses: readonly number[]): (Kind | null)[] {
  const taxBases = monthBaseColumns(headings);
  return headings.map((heading, column) => {
    if (bonuses.includes(column)) return null;
    if (namesPremiumBase(heading)) return 'premiumBase';
    if (taxBases.includes(column)) return 'taxBase';
    if (namesUnemployment(heading)) return 'unemployment';
    if (namesPremium(heading)) return 'premium';
    if (STAMP.test(heading)) return 'stamp';
    if (TAX.test(heading)) return 'tax';
    return NET.test(heading) ? 'net' : null;
  });
}

const PAID_OUT = /^(kalan|bakiye|banka|elden|odenen)( (kalan|odenecek|odenen|odeme|tutar|ucret|maas))*$/;

/**
 * Which column shows that wages are net ones: what is paid out and what is held back come to all of them, with nothing
 * for taxes and premiums.
 */
export function provesNetWages(headings: readonly string[], people: readonly Row[], wage: number): number {
  const columnsOf = (names: readonly RegExp[]) =>
    headings.flatMap((heading, at) => (at !== wage && names.some((name) => name.test(heading)) ? at : []));
  const paidOut = columnsOf([NET, PAID_OUT]);
  const heldBack = columnsOf([HELD_BACK]);
  // Other deductions may be taxes, unless somebody is paid more than they leave of a gross wage.
  const others = columnsOf([/^(diger )?(ceza|kesinti|kesintiler|borc|pay)$/]);
  const isUntaxed = people.some((row) => {
    const [whole, rest] = [minorIn(row[wage]), minorIn(row[paidOut[0] ?? -1])];
    return rest > 0 && rest < whole && !mayBeNetOf(rest, whole);
  });
  const parts = [...paidOut, ...heldBack, ...(isUntaxed ? others : [])];
  // Allowances may have come to the wage before.
  const wholes = [wage, ...columnsOf([/^(genel )?toplam( tutar| odeme| alacak)?$/])];
  const restOf = (row: Row, whole: number) =>
    parts.reduce((rest, at) => rest - (minorIn(row[at]) || 0), minorIn(row[whole]) || 0);
  const paid = people.filter((row) => minorIn(row[wage]) > 0);
  const isPaidOut = (whole: number) => paid.every((row) => Math.abs(restOf(row, whole)) <= 100);
  // Or they come to it only now: "Maaş, Mesai, Avans, Ödenecek".
  const extras = headings.flatMap((heading, at) => (namesExtra(heading) && !parts.includes(at) ? at : []));
  const onTop = (row: Row) => extras.reduce((sum, at) => sum + (minorIn(row[at]) || 0), 0);
  const isPaidWithExtras = () => paid.every((row) => Math.abs(restOf(row, wage) + onTop(row)) <= 100);
  return paid.length && (wholes.some(isPaidOut) || isPaidWithExtras()) ? (paidOut[0] ?? -1) : -1;
}

export const namesPaidOut = (heading: string): boolean => NET.test(heading) || PAID_OUT.test(heading);

export const netColumns = (headings: readonly string[]): number[] =>
  headings.flatMap((heading, column) => (NET.test(heading) ? column : []));

/** A plain list of wages has nothing against which a payroll could be held. */
export const hasOwnSums = (headings: readonly string[], bonuses: readonly number[]): boolean =>
  kindsOf(headings, bonuses).some((kind) => kind !== null);

export function heldAgainstList(
  titles: readonly Cell[],
  headings: readonly string[],
  bonuses: readonly number[],
  people: readonly Read[],
): OwnSums {
  const kinds = kindsOf(headings, bonuses);
  const sumUnder = (name: RegExp, rows: readonly Row[]) =>
    rows
      .flatMap((row) => headings.map((heading, at) => (name.test(heading) && minorIn(row[at])) || 0))
      .reduce((sum, amount) => sum + amount, 0);
  /** What is paid out as a payroll has its net pay, if the list's other columns tell the difference. */
  const netOf = (listed: number, due: number, rows: readonly Row[]) => {
    const [heldBack, free] = [sumUnder(HELD_BACK, rows), sumUnder(FREE_OF_TAX, rows)];
    const ways = [listed, listed + heldBack, listed - free, listed + heldBack - free];
    const net = ways.find((one) => Math.abs(one - due) <= TOLERATED_MINOR);
    if (net !== undefined) return net;
    // Meals and fares may be paid along without tax, under any name: then they are just what is paid more.
    const others = headings.flatMap((heading, at) => {
      if (kinds[at] || bonuses.includes(at) || namesDeduction(heading)) return [];
      return rows.reduce((sum, row) => sum + (minorIn(row[at]) || 0), 0) || [];
    });
    const isAlong = (more: number) =>
      more > TOLERATED_MINOR &&
      others.some((one, at) =>
        [0, ...others.slice(at + 1)].some((two) => Math.abs(one + two - more) <= TOLERATED_MINOR),
      );
    return isAlong(listed - due) || isAlong(listed + heldBack - due) ? due : listed - free;
  };
  const nets = netColumns(headings);
  /** Beside the net wage may stand what is left of it once a levy or an advance is held back. */
  const hasNet = (due: number, rows: readonly Row[]) =>
    nets.some((at) => {
      const listed = rows.reduce((sum, row) => sum + minorIn(row[at]), 0);
      return Math.abs(listed - due) <= TOLERATED_MINOR;
    });
  /** Of a researcher's tax only the rest is paid: what is waived stands in a column of its own. */
  const withWaived = (column: number, listed: number, due: number, rows: readonly Row[]) => {
    const isRest = headings.some((_, at) => {
      const waived = at === column ? 0 : rows.reduce((sum, row) => sum + (minorIn(row[at]) || 0), 0);
      return waived > 0 && Math.abs(listed + waived - due) <= TOLERATED_MINOR;
    });
    return isRest ? due : listed;
  };
  let [doubts, short, besideNet, unexplained] = [0, 0, 0, 0];
  const doubted = new Set<Read>();
  const named = new Set<Read>();
  const notes = headings.flatMap((_, column) => {
    const kind = kinds[column];
    if (!kind) return [];
    const told = people.flatMap((person) => {
      const { rows, payroll } = person;
      const cells = rows.map((row) => row[column] ?? null).filter((cell) => cellText(cell));
      const listed = cells.reduce<number>((sum, cell) => sum + minorIn(cell), 0);
      const isKnown = payroll?.ok && !(kind === 'tax' && payroll.payableTax.status === 'tahmini');
      return isKnown && cells.length && !Number.isNaN(listed) ? [{ person, payroll, listed }] : [];
    });
    // Under "Prim" may stand bonuses that nobody had.
    if (!told.some(({ listed }) => listed > 0)) return [];
    const tolerated = told.every(({ listed }) => listed % 100 === 0)
      ? TOLERATED_OF_WHOLE_LIRA
      : TOLERATED_MINOR;
    const ways = SUMS[kind].map((sum) =>
      told.flatMap(({ person, payroll, listed }) => {
        const { value } = payroll.net;
        const due = value ? sum((field) => decimalToMinor(payroll[field].value ?? value)) : Number.NaN;
        const own =
          kind === 'net'
            ? netOf(listed, due, person.rows)
            : kind === 'tax' || kind === 'stamp'
              ? withWaived(column, listed, due, person.rows)
              : listed;
        if (kind === 'net' && own < due && hasNet(due, person.rows)) return [];
        // Without the base before it a tax may be too low.
        const isOpen = kind === 'net' && payroll.net.status === 'tahmini' && own < due;
        const stamp = kind === 'net' && value ? decimalToMinor(payroll.payableStamp.value ?? ZERO) : 0;
        const isStampFree = stamp > 0 && Math.abs(own - due - stamp) <= tolerated;
        return Math.abs(own - due) > tolerated ? [{ person, listed, own, due, isOpen, isStampFree }] : [];
      }),
    );
    const [fewest = []] = ways
      .map((way) => way.filter(({ isOpen }) => !isOpen))
      .sort((one, other) => one.length - other.length);
    unexplained += ways.flat().filter(({ isOpen }) => isOpen).length;
    doubts += fewest.length;
    if (kind === 'net') short += fewest.filter(({ own, due }) => own < due).length;
    else besideNet += fewest.length;
    for (const { person } of fewest) doubted.add(person);
    const isIndemnified = ({ rows }: Read) =>
      rows.some((row) => headings.some((one, at) => namesIndemnity(one) && minorIn(row[at]) > 0));
    const ofPremiums = ['premium', 'premiumBase', 'unemployment'].includes(kind);
    // Notice pay is taxed with the wage, without premiums; and of a net wage more may be held back.
    const isSure = ({ person, own, due }: (typeof fewest)[number]) =>
      (ofPremiums || !isIndemnified(person)) && (kind !== 'net' || own > due);
    const wrong = fewest.filter((one) => !named.has(one.person) && isSure(one));
    for (const { person } of wrong) named.add(person);
    const noteOf = (some: typeof wrong, text: string, advice: string): string[] => {
      const [first] = some;
      if (!first) return [];
      const names = listeMetni(
        some.map(({ person }) => person.name),
        NAMES_SHOWN,
      );
      return [
        `${names}: ${text} (${first.person.name}: listede ${formatMoneyMinor(first.listed)}, hesapta ${formatMoneyMinor(first.due)}). ${advice}`,
      ];
    };
    return [
      ...noteOf(
        wrong.filter(({ isStampFree }) => !isStampFree),
        `okunanlarla hesap, listenin “${cellText(titles[column])}” sütununu tutmuyor`,
        'Ücretini, gününü ve matrahını denetleyin.',
      ),
      ...noteOf(
        wrong.filter(({ isStampFree }) => isStampFree),
        `hesap, listenin “${cellText(titles[column])}” sütununu damga vergisi kadar tutmuyor`,
        'Ar-Ge ve teknokent personelinin ücretinden damga vergisi alınmaz (5746 md. 3/4, 4691 geçici md. 2), hesap ise keser; başka çalışansa listeyi denetleyin.',
      ),
    ];
  });
  return { doubts, short, besideNet, doubted, unexplained, notes };
}
