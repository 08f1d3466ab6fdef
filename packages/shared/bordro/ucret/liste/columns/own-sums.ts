// A payroll list tells itself what it withholds and pays. Whoever's wage was read so that it comes to something else is
// named: no way to misread a list stays silent.
import { ZERO } from '../../../../money/decimal.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { listeMetni } from '../../../../rapor/degerlendirme/items.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import type { PayrollField, PayrollResult } from '../../results.ts';
import { namesIndemnity } from './headings.ts';
import { namesNet, netColumns } from './net-pay.ts';
import { minorIn, sumIn } from './table.ts';
import { monthBaseColumns } from './tax-base.ts';
import {
  HELD_BACK,
  namesDeduction,
  namesPremium,
  namesPremiumBase,
  namesUnemployment,
  STAMP,
  TAX,
} from './withheld.ts';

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
    return namesNet(heading) ? 'net' : null;
  });
}

/** A plain list of wages has nothing against which a payroll could be held. */
export const hasOwnSums = (headings: readonly string[], bonuses: readonly number[]): boolean =>
  kindsOf(headings, bonuses).some((kind) => kind !== null);

/** Whose cell has another amount than his payroll. */
interface Gap {
  person: Read;
  listed: number;
  /** Of the list, with what its other columns add or take off. */
  own: number;
  due: number;
  /** Without the tax base before it a net pay may be less. */
  isOpen: boolean;
  /** It is just the stamp duty. */
  isStampFree: boolean;
}

export function heldAgainstList(
  titles: readonly Cell[],
  headings: readonly string[],
  bonuses: readonly number[],
  people: readonly Read[],
): OwnSums {
  const list = new ListedSums(headings, bonuses);
  const found = headings.flatMap((_, column) => {
    const kind = list.kinds[column];
    return kind ? [{ column, kind, ...list.gapsUnder(column, kind, people) }] : [];
  });
  const named = new Set<Read>();
  const notes = found.flatMap(({ column, kind, gaps }) => {
    const wrong = gaps.filter((gap) => !named.has(gap.person) && list.isSure(kind, gap));
    for (const { person } of wrong) named.add(person);
    const title = `listenin “${cellText(titles[column])}” sütununu`;
    return [
      ...noteOf(
        wrong.filter(({ isStampFree }) => !isStampFree),
        `okunanlarla hesap, ${title} tutmuyor`,
        'Ücretini, gününü ve matrahını denetleyin.',
      ),
      ...noteOf(
        wrong.filter(({ isStampFree }) => isStampFree),
        `hesap, ${title} damga vergisi kadar tutmuyor`,
        'Ar-Ge ve teknokent personelinin ücretinden damga vergisi alınmaz (5746 md. 3/4, 4691 geçici md. 2), hesap ise keser; başka çalışansa listeyi denetleyin.',
      ),
    ];
  });
  const [ofNet = [], beside = []] = [true, false].map((isNet) =>
    found.filter(({ kind }) => (kind === 'net') === isNet).flatMap(({ gaps }) => gaps),
  );
  return {
    doubts: ofNet.length + beside.length,
    doubted: new Set(found.flatMap(({ gaps }) => gaps.map(({ person }) => person))),
    short: ofNet.filter(({ own, due }) => own < due).length,
    besideNet: beside.length,
    unexplained: found.reduce((sum, { unexplained }) => sum + unexplained, 0),
    notes,
  };
}

function noteOf(gaps: readonly Gap[], text: string, advice: string): string[] {
  const [first] = gaps;
  if (!first) return [];
  const names = listeMetni(
    gaps.map(({ person }) => person.name),
    NAMES_SHOWN,
  );
  return [
    `${names}: ${text} (${first.person.name}: listede ${formatMoneyMinor(first.listed)}, hesapta ${formatMoneyMinor(first.due)}). ${advice}`,
  ];
}

const isNear = (one: number, other: number): boolean => Math.abs(one - other) <= TOLERATED_MINOR;

class ListedSums {
  readonly #headings: readonly string[];
  readonly #bonuses: readonly number[];
  readonly kinds: readonly (Kind | null)[];

  constructor(headings: readonly string[], bonuses: readonly number[]) {
    this.#headings = headings;
    this.#bonuses = bonuses;
    this.kinds = kindsOf(headings, bonuses);
  }

  /** Of what the column may hold, that of which the fewest have another amount. */
  gapsUnder(column: number, kind: Kind, people: readonly Read[]) {
    const told = people.flatMap((person) => {
      const { rows, payroll } = person;
      const cells = rows.map((row) => row[column] ?? null).filter((cell) => cellText(cell));
      const listed = cells.reduce<number>((sum, cell) => sum + minorIn(cell), 0);
      const isKnown = payroll?.ok && !(kind === 'tax' && payroll.payableTax.status === 'tahmini');
      return isKnown && cells.length && !Number.isNaN(listed) ? [{ person, payroll, listed }] : [];
    });
    // Under "Prim" may stand bonuses that nobody had.
    if (!told.some(({ listed }) => listed > 0)) return { gaps: [], unexplained: 0 };
    const isWhole = told.every(({ listed }) => listed % 100 === 0);
    const tolerated = isWhole ? TOLERATED_OF_WHOLE_LIRA : TOLERATED_MINOR;
    const ways = SUMS[kind].map((sum) =>
      told.flatMap(({ person, payroll, listed }): Gap[] => {
        const { value, status } = payroll.net;
        const due = value ? sum((field) => decimalToMinor(payroll[field].value ?? value)) : Number.NaN;
        const own = this.#ownOf(column, kind, listed, due, person.rows);
        if (Math.abs(own - due) <= tolerated || Number.isNaN(due)) return [];
        if (kind !== 'net') return [{ person, listed, own, due, isOpen: false, isStampFree: false }];
        if (own < due && this.#hasNet(due, person.rows)) return [];
        const stamp = decimalToMinor(payroll.payableStamp.value ?? ZERO);
        const isStampFree = stamp > 0 && Math.abs(own - due - stamp) <= tolerated;
        return [{ person, listed, own, due, isOpen: status === 'tahmini' && own < due, isStampFree }];
      }),
    );
    const [gaps = []] = ways
      .map((way) => way.filter(({ isOpen }) => !isOpen))
      .sort((one, other) => one.length - other.length);
    return { gaps, unexplained: ways.flat().filter(({ isOpen }) => isOpen).length };
  }

  /** Notice pay is taxed with the wage, without premiums; and of a net wage more may be held back. */
  isSure(kind: Kind, { person, own, due }: Gap): boolean {
    const ofPremiums = ['premium', 'premiumBase', 'unemployment'].includes(kind);
    const isIndemnified = person.rows.some((row) =>
      this.#headings.some((heading, at) => namesIndemnity(heading) && minorIn(row[at]) > 0),
    );
    return (ofPremiums || !isIndemnified) && (kind !== 'net' || own > due);
  }

  #ownOf(column: number, kind: Kind, listed: number, due: number, rows: readonly Row[]): number {
    if (kind === 'net') return this.#netOf(listed, due, rows);
    // Of a researcher's tax only the rest is paid: what is waived stands in a column of its own.
    const isRest = this.#headings.some((_, at) => {
      const waived = at === column ? 0 : sumIn(rows, at);
      return waived > 0 && isNear(listed + waived, due);
    });
    return (kind === 'tax' || kind === 'stamp') && isRest ? due : listed;
  }

  #sumUnder(name: RegExp, rows: readonly Row[]): number {
    return this.#headings.reduce((sum, heading, at) => sum + (name.test(heading) ? sumIn(rows, at) : 0), 0);
  }

  /** What is paid out as a payroll has its net pay, if the list's other columns tell the difference. */
  #netOf(listed: number, due: number, rows: readonly Row[]): number {
    const [heldBack, free] = [this.#sumUnder(HELD_BACK, rows), this.#sumUnder(FREE_OF_TAX, rows)];
    const ways = [listed, listed + heldBack, listed - free, listed + heldBack - free];
    const net = ways.find((one) => isNear(one, due));
    if (net !== undefined) return net;
    // Meals and fares may be paid along without tax, under any name: then they are just what is paid more.
    const others = this.#headings.flatMap((heading, at) =>
      this.kinds[at] || this.#bonuses.includes(at) || namesDeduction(heading) ? [] : sumIn(rows, at) || [],
    );
    const isAlong = (more: number) =>
      more > TOLERATED_MINOR &&
      others.some((one, at) => [0, ...others.slice(at + 1)].some((two) => isNear(one + two, more)));
    return isAlong(listed - due) || isAlong(listed + heldBack - due) ? due : listed - free;
  }

  /** Beside the net wage may stand what is left of it once a levy or an advance is held back. */
  #hasNet(due: number, rows: readonly Row[]): boolean {
    return netColumns(this.#headings).some((at) =>
      isNear(
        rows.reduce((sum, row) => sum + minorIn(row[at]), 0),
        due,
      ),
    );
  }
}
