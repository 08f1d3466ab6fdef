// Which columns of a staff list make up the month's gross pay. Its own sums decide, headings only where none does.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import type { Row } from '../../../sheets/sheet.ts';
import {
  columnsOfExtras,
  type Extra,
  NO_AMOUNT,
  namesExtra,
  readAllowances,
  readExtras,
  readOtherPayments,
  readWagesInTotal,
} from './extras.ts';
import { namesNoWage } from './headings.ts';
import { hasOwnSums, namesPaidOut } from './own-sums.ts';
import { type Amount, minorIn, type StaffTable, sumOf } from './table.ts';
import { monthBaseColumns } from './tax-base.ts';
import { deductionsOf, namesDeduction, premiumsOf } from './withheld.ts';

export const FULL_MONTH = 30;
const SHORTEST_MONTH = 28;
const LONGEST_MONTH = 31;

/** Beside the wage of before a raise. */
export const RAISED = ['yeni', 'zamli', 'guncel'].flatMap((word) =>
  ['brut ucret', 'brut maas', 'brut', 'ucret', 'maas'].map((wage) => `${word} ${wage}`),
);

/** The surest headings first. */
const HEADINGS = {
  total: [
    'brut toplam',
    'toplam brut',
    'toplam brut ucret',
    'brut ucret toplam',
    'toplam brut kazanc',
    'brut kazanc toplam',
    'toplam kazanc',
    'kazanc toplam',
    'toplam brut hak edilen',
    'toplam hak edilen',
    'hak edilen toplam',
    'toplam ucret',
    'ucret toplam',
    'toplam tahakkuk',
    'tahakkuk toplam',
    'odenecek brut',
    'odenecek brut ucret',
    'odenecek brut tutar',
  ],
  earned: [
    'hak edilen brut ucret',
    'hak edilen brut',
    'brut hak edilen',
    'hak edilen ucret',
    'hak edilen ucret tutar',
    'hak edilen',
    'normal kazanc',
    'normal ucret',
    'normal calisma',
    'normal calisma ucret',
    'normal calisma tutar',
    'normal mesai',
    'normal mesai tutar',
    'calisma gun ucret',
    'calisma ucret',
    'donem ucret',
  ],
  wage: [
    ...RAISED,
    'brut ucret',
    'brut maas',
    'brut',
    'brut tutar',
    'brut kazanc',
    'brut ucret tutar',
    'brut maas tutar',
    'ucret',
    'maas',
    'ucret tutar',
    'maas tutar',
  ],
};
/** Those of them that don't name a contract's wage. */
const MAY_HOLD_MORE = ['brut', 'brut tutar', 'brut kazanc'];
type Kind = keyof typeof HEADINGS;
const KINDS = Object.keys(HEADINGS) as Kind[];

/** A way to read the gross pay of a month. */
interface Way {
  column: number;
  kind: Kind | null;
  /** The column is a full month's wage, and the days' share of it is paid. */
  byDays: boolean;
  /** What is paid on top of the wage stands in the column already. */
  holdsExtras: boolean;
  extras: readonly Extra[];
  /** Some of them are paid by no heading's word: the list's sums must come out with them. */
  isGuess?: boolean;
}

export interface Earnings extends Way {
  /** Shown by the tax base, by the days' share of the wage, or only by the sum of the wage and what comes with it. */
  proof: 'tax' | 'days' | 'sum' | null;
  /** Of the people of whom the sums tell. */
  gross: Amount;
  monthlyWage(row: Row, days: number | null): number;
  /** Its amounts show that whoever worked a part of the month has the pay of his days. */
  isOfDays: boolean;
  /** What somebody is paid of a full month's wage for his days. */
  payOfDays(row: Row, wage: number, days: number | null): number;
}

/** So many ways to add allowances are held against all that a list tells. */
const MOST_WITH_ALLOWANCES = 3;

/** Of so many columns between a wage and its total some may be no payments. */
const MOST_PARTS = 7;
const TOTAL = /^(?!.*\b(net|isveren|maliyet|kesinti)\b).*\btoplam\b/;
/** What somebody costs beside his pay. */
const COST = /\b(isveren|isv|kdv|fatura|gider\w*|karsili\w*|yuku?)\b/;
const mayBePaid = (heading: string): boolean =>
  !namesDeduction(heading) &&
  !namesNoWage(heading) &&
  !isGrossHeading(heading) &&
  !/\b(net|isveren|isv|maliyet|matrah|gun|saat|vergi|kesinti|kidem(?! (?:zam|tesvik))|ihbar|toplam|devreden|gecen|alacak|borc|bakiye)\b/.test(
    heading,
  ) &&
  !COST.test(heading);

/** "Yol" or "Ekstra": under any name money may be a wage that isn't in the gross. */
export const mayBeOnTop = (heading: string): boolean => {
  // "Telefon Desteği" is money, "Telefon" a number.
  const others = heading.replace(/\btelefon /, '');
  return (
    Boolean(heading) &&
    mayBePaid(heading) &&
    ![NO_MONEY, NO_AMOUNT, NOT_OF_MONTH].some((name) => name.test(others)) &&
    !namesExtra(heading) &&
    !namesPaidOut(heading) &&
    !hasOwnSums([heading], [])
  );
};

/** Kept back, sold, agreed or counted. */
const NOT_OF_MONTH =
  /\b(20\d\d|avans\w*|icra\w*|nafaka\w*|haciz|bes|ceza\w*|kredi\w*|taksit\w*|hasar\w*|zimmet\w*|limit\w*|satis\w*|ciro\w*|hedef\w*|km|dogum|yas\w*|yil|yili|yillik|mezun\w*|saat\w*|gunluk|asgari|elden|banka\w*|dahili|yevmiye|brut|devir|emanet|eski|onceki|(?<!\bkidem )zam\w*|artis|istisna\w*|indirim\w*|tesvik\w*|oran\w*|kod\w*|gecen|kalan)\b/;

/** Of a whole month: what somebody was paid holds it. */
export const AGREED = /^(sozlesme|anlasma|temel|kok|ana|esas|baz|taban|kadro|sabit)\b.*\b(ucret|maas)$/;

const NO_MONEY = /\b(no|numarasi?|kod\w*|tc|tckn|kimlik|sicil|sira|tel\w*|hesap|iban|tarih)\b/;

/** What the days are of a month's wage. */
export const partOf = (days: number | null): number => (days && days < FULL_MONTH ? days / FULL_MONTH : 1);

const PART_TIME = /\b(part ?time|(kismi|kismen|yari|yarim) (sureli|zamanli|gunlu|istihdam|gun))\b/;
/** "Part time" in whichever column: his fewer days are those of his job. */
const saysPartTime = (row: Row): boolean =>
  row.some((cell) => typeof cell === 'string' && PART_TIME.test(normalizeImportText(cell)));

export const kindOfGross = (heading: string): Kind | undefined =>
  KINDS.find((kind) => HEADINGS[kind].includes(heading));

export const isGrossHeading = (heading: string): boolean => kindOfGross(heading) !== undefined;

function grossColumns(headings: readonly string[]): { column: number; kind: Kind }[] {
  return KINDS.flatMap((kind) =>
    HEADINGS[kind].flatMap((name) =>
      headings.flatMap((heading, column) => (heading === name ? [{ column, kind }] : [])),
    ),
  );
}

/** All ways to read the gross pay of a month, the likeliest first; none without a column of wages. */
export function readEarnings(table: StaffTable): Earnings[] {
  const { headings, staff } = table;
  const places = [...staff.keys()];
  const areMonthly = (wage: Amount) =>
    table.leastWage > 0 && places.every((place) => wage(place) >= table.leastWage);
  const ofMonth = grossColumns(headings).flatMap(({ column, kind }) =>
    kind === 'total' ? [] : [table.amounts(column)],
  );
  const costs = sumOf(
    headings.flatMap((heading, column) => (COST.test(heading) ? [table.amounts(column)] : [])),
  );
  const money = headings.flatMap((heading, column) =>
    kindOfGross(heading) || NO_MONEY.test(heading) ? [] : [table.amounts(column)],
  );
  /** With the employer's share, or of several months. */
  const isMoreThanPay = (total: Amount): boolean =>
    ofMonth.some((wage) => {
      // Nothing in the list makes so much of a wage.
      const isUnexplained = (place: number) =>
        total(place) >= wage(place) * 2 &&
        money.reduce((sum, amount) => sum + (amount(place) || 0), wage(place)) < total(place) - 1;
      if (areMonthly(wage) && places.every(isUnexplained)) return true;
      let sum = 0;
      const isRunning = places.every((place) => {
        sum += wage(place);
        return Math.abs(total(place) - sum) <= 1;
      });
      if (isRunning && places.length > 1) return true;
      const months = places.map((place) => total(place) / wage(place));
      return (
        table.agree(sumOf([wage, costs]), total, (place) => costs(place) > 0) ||
        (areMonthly(wage) &&
          months.every((one) => Number.isInteger(one) && one > 1) &&
          Math.max(...months) > 2)
      );
    });
  const named = grossColumns(headings).filter(
    ({ column, kind }) => kind !== 'total' || !isMoreThanPay(table.amounts(column)),
  );
  /** What is more than the earnings, and no month's wage of which they are the days' share, holds what was paid on top. */
  const holdsMore = ({ column }: (typeof named)[number]) =>
    MAY_HOLD_MORE.includes(headings[column] ?? '') &&
    named.some((earned) => {
      if (earned.kind !== 'earned' || !table.some(table.amounts(earned.column))) return false;
      const [more, less] = [table.amounts(column), table.amounts(earned.column)];
      const higher = [...staff.keys()].filter((place) => more(place) > less(place) + 1);
      const isShare = (place: number) => {
        const days = staff[place]?.days ?? FULL_MONTH;
        const share = (more(place) * days) / less(place);
        // Of 31 days with five missing 26 bear premiums, and 25 of 30 are paid.
        const missed = more(place) * (days - (table.monthLength - FULL_MONTH));
        return (
          (days < FULL_MONTH && share > SHORTEST_MONTH - 0.1 && share < LONGEST_MONTH + 0.1) ||
          Math.abs(missed - less(place) * FULL_MONTH) <= FULL_MONTH
        );
      };
      return (
        higher.length > 0 &&
        !higher.some(isShare) &&
        staff.every((_, place) => more(place) >= less(place) - 1)
      );
    });
  const totals = named.filter(holdsMore).map(({ column }) => ({ column, kind: 'total' as const }));
  const gross = [...totals, ...named.filter((one) => !holdsMore(one))].sort(
    (one, other) => KINDS.indexOf(one.kind) - KINDS.indexOf(other.kind),
  );
  const filled = gross.filter(({ column }) => table.some(table.amounts(column)));
  const [first] = filled.length ? filled : gross;
  if (!first) return [];

  const part: Amount = (place) => partOf(staff[place]?.days ?? null);
  /**
   * What of a wage may be paid beside what comes on top: of 31 days with three missing 28 bear premiums, and 27 of 30 are
   * paid. Not where the list has the days' share alone: a day's wage for a holiday makes up for no missing one.
   */
  const paidParts = (place: number, wage: number, listed: number): number[] => {
    const own = part(place);
    const isAlone = Math.abs(wage * own - listed) <= FULL_MONTH;
    return isAlone ? [own] : [own, own - (table.monthLength - FULL_MONTH) / FULL_MONTH];
  };
  const fullWages = new Set(
    filled.flatMap(({ column }) =>
      places.filter((place) => part(place) === 1).map((place) => table.amounts(column)(place)),
    ),
  );
  const payOfDays = (row: Row, wage: number, days: number | null): number => {
    // Less than the least wage is that of a part-time job, or of the days already; what a colleague has is a full one.
    const isOwn =
      wage < table.leastWage || (saysPartTime(row) && wage !== table.leastWage && !fullWages.has(wage));
    return isOwn ? wage : Math.round(wage * partOf(days));
  };
  const wages = filled.filter(({ kind }) => kind !== 'total');
  const monthlyWage = (row: Row, days: number | null) =>
    Math.max(
      0,
      ...(wages.length ? wages : filled).map(
        ({ column, kind }) => (minorIn(row[column]) || 0) / (kind === 'wage' ? 1 : partOf(days)),
      ),
    );
  const wageAt = staff.map(({ row, days }) => monthlyWage(row, days));
  const grossOrBases = headings.flatMap((heading, column) =>
    kindOfGross(heading) || /matrah$/.test(heading) ? [table.amounts(column)] : [],
  );
  // Beside a full month's wage stands the premium of the days.
  const sharesOfDays = wages.map(({ column }): Amount => {
    const wage = table.amounts(column);
    return (place) => wage(place) * part(place);
  });
  const { extras, paid } = readExtras(table, wageAt, [...grossOrBases, ...sharesOfDays]);
  const amountOf = ({ column, byDays, holdsExtras, extras: own }: Way): Amount => {
    const amount = table.amounts(column);
    const onTop = holdsExtras ? () => 0 : paid(own);
    const wage: Amount = (place) =>
      byDays ? payOfDays(staff[place]?.row ?? [], amount(place), staff[place]?.days ?? null) : amount(place);
    return (place) => wage(place) + onTop(place);
  };

  /** A wage in tens of lira may be somebody's full one, though it happens to look like the share of another. */
  const mayBeAgreed = (column: number) =>
    !shownByLastWage(table, table.amounts(column)) &&
    places.some((place) => {
      const wage = table.amounts(column)(place);
      return part(place) < 1 && wage >= table.leastWage && wage % TEN_LIRA === 0;
    });
  const isAgreed = (column: number) =>
    places.some((place) => part(place) < 1) && measureOf(table, column) === 'month';

  /** wage × days ÷ 30 = earned; with what was paid on top = total */
  function provenBySum(): (Way & { proof: 'days' | 'sum' }) | null {
    const columns = table.filled().filter((column) => !extras.some((extra) => extra.column === column));
    const isGross = (column: number) => gross.some((one) => one.column === column);
    const kindOf = (column: number) => gross.find((one) => one.column === column)?.kind ?? null;
    // Those that are known by their heading stand for their equals.
    const results = [...new Set([...gross.map(({ column }) => column), ...columns])].filter((column) =>
      columns.includes(column),
    );
    const inTotal = readWagesInTotal(table);
    for (const some of partsOf([...extras, ...inTotal])) {
      const onTop = paid(some);
      // The old wage and its raise come to the new one.
      const isOfGross = some.some((extra) => inTotal.includes(extra));
      for (const byDays of [false, true])
        for (const from of columns) {
          const wage = table.amounts(from);
          const sum: Amount = (place) => wage(place) * (byDays ? part(place) : 1) + onTop(place);
          const tells = (place: number) =>
            wage(place) > 0 && (onTop(place) > 0 || (byDays && part(place) < 1));
          // A day's wage is rounded, too.
          const slack: Amount = (place) => (byDays && part(place) < 1 ? (staff[place]?.days ?? 1) : 1);
          const sumIn = (one: number): Amount => {
            const listed = table.amounts(one);
            return (place) =>
              (byDays ? paidParts(place, wage(place), listed(place)) : [])
                .map((share) => wage(place) * share + onTop(place))
                .find((paidSum) => Math.abs(paidSum - listed(place)) <= slack(place)) ?? sum(place);
          };
          const column = results.find(
            (one) =>
              one !== from &&
              (isOfGross ? isGross(from) && kindOf(one) !== 'wage' : isGross(one) || isGross(from)) &&
              table.agree(sumIn(one), table.amounts(one), tells, slack),
          );
          if (column === undefined) continue;
          // A sum of agreed wages and bonuses makes nobody's days a month.
          if (!byDays && some.length && !isOfGross && kindOf(from) === 'wage' && isAgreed(from))
            return {
              column: from,
              kind: 'wage',
              byDays: true,
              holdsExtras: false,
              extras: some,
              proof: 'sum',
            };
          const kind = kindOf(column);
          return {
            column,
            kind,
            byDays: false,
            holdsExtras: some.length > 0,
            extras: some.length ? some : extras,
            proof: byDays ? 'days' : 'sum',
          };
        }
    }
    return null;
  }

  /** a day's or an hour's wage × their count = earned */
  function provenByCount(): (Way & { proof: 'days' }) | null {
    const columns = table.filled();
    for (const { column: from } of wages.filter((wage) => !areMonthly(table.amounts(wage.column))))
      for (const counted of columns)
        for (const column of columns) {
          if (new Set([from, counted, column]).size < 3) continue;
          const [rate, count] = [table.amounts(from), table.amounts(counted)];
          const earned: Amount = (place) => Math.round((rate(place) * count(place)) / 100);
          const tells = (place: number) => rate(place) > 100 && count(place) > 100;
          if (table.agree(earned, table.amounts(column), tells))
            return { column, kind: 'earned', byDays: false, holdsExtras: false, extras, proof: 'days' };
        }
    return null;
  }

  /** wage × somebody's hours or share ÷ those of a full month = earned */
  function provenByShare(): (Way & { proof: 'days' }) | null {
    const columns = table.filled();
    for (const { column: from } of wages)
      for (const counted of columns) {
        const [wage, count] = [table.amounts(from), table.amounts(counted)];
        const most = Math.max(...places.map(count));
        if (counted === from || !(most > 0) || places.every((place) => count(place) === most)) continue;
        const earned: Amount = (place) => Math.round((wage(place) * count(place)) / most);
        const tells = (place: number) => wage(place) > 0 && count(place) > 0 && count(place) < most;
        const column = columns.find(
          (one) =>
            one !== from &&
            one !== counted &&
            !namesPaidOut(headings[one] ?? '') &&
            table.agree(earned, table.amounts(one), tells, () => HALF_LIRA),
        );
        if (column !== undefined)
          return { column, kind: 'earned', byDays: false, holdsExtras: false, extras, proof: 'days' };
      }
    return null;
  }

  /** wage (× days ÷ 30) + whatever stands between it and a total, under any name = the total */
  function provenByParts(earned: Way | null): (Way & { proof: 'days' | null }) | null {
    const columns = table.filled();
    const under = (isNamed: (heading: string) => boolean) =>
      columns.filter((column) => isNamed(headings[column] ?? ''));
    const indemnities = sumOf(under(namesNoWage).map((column) => table.amounts(column)));
    const starts = earned ? [earned] : wages.toSorted((one, other) => other.column - one.column);
    for (const total of under((heading) => TOTAL.test(heading)))
      for (const { column: from, kind } of starts) {
        const between = columns.filter(
          (column) =>
            column > from &&
            column < total &&
            (mayBePaid(headings[column] ?? '') ||
              extras.some((extra) => extra.column === column && !extra.hourShare)),
        );
        const wage = table.amounts(from);
        for (const some of between.length > MOST_PARTS ? [between] : partsOf(between))
          for (const byDays of [false, true]) {
            const onTop = sumOf(some.map((column) => table.amounts(column)));
            const own: Amount = (place) => Math.round(wage(place) * (byDays ? part(place) : 1));
            const tells = (place: number) => wage(place) > 0 && onTop(place) > 0;
            if (!table.agree(sumOf([own, onTop, indemnities]), table.amounts(total), tells)) continue;
            // A bonus beside a total that doesn't hold it is paid, too.
            const beside = extras.filter(({ column }) => column < from || column > total);
            return {
              column: from,
              kind,
              byDays: byDays || (kind === 'wage' && isAgreed(from)),
              holdsExtras: false,
              extras: [...some.map((column) => ({ column, hourShare: null, inHours: false })), ...beside],
              proof: beside.length ? null : 'days',
            };
          }
      }
    return null;
  }

  /**
   * "NÇ Tutar, HT Tutar, FM Tutar, Brüt", "Maaş, Yol, Brüt Ücret": what stands before the gross, under any name, makes all
   * of it.
   */
  function provenByAll(): (Way & { proof: 'days' | 'sum' }) | null {
    const named = columnsOfExtras(readAllowances(table));
    const isWage = (column: number) =>
      isGrossHeading(headings[column] ?? '') || AGREED.test(headings[column] ?? '');
    for (const { column, kind } of filled) {
      const heading = headings[column] ?? '';
      const before = table.filled().filter((one) => one < column);
      const others = before.filter(
        (one) => named.includes(one) || isWage(one) || mayBeOnTop(headings[one] ?? ''),
      );
      const isGross = MAY_HOLD_MORE.includes(heading) || (kind === 'wage' && others.some(isWage));
      if (!isGross || RAISED.includes(heading)) continue;
      if (!extras.every((extra) => before.includes(extra.column))) continue;
      const listed = table.amounts(column);
      for (const some of others.length > MOST_PARTS ? [others] : partsOf(others))
        for (const byDays of [false, true]) {
          const sumUnder = (isMeant: (one: number) => boolean) =>
            sumOf(some.filter(isMeant).map((one) => table.amounts(one)));
          const [wage, payments] = [sumUnder(isWage), sumUnder((one) => !isWage(one))];
          const onTop = sumOf([payments, paid(extras)]);
          const tells = (place: number) =>
            extras.length
              ? wage(place) + payments(place) > 0 && paid(extras)(place) > 0
              : wage(place) > 0 && payments(place) > 0;
          const own: Amount = (place) => {
            const parts = byDays ? paidParts(place, wage(place), listed(place)) : [1];
            const sums = parts.map((one) => Math.round(wage(place) * one) + onTop(place));
            return sums.find((sum) => Math.abs(sum - listed(place)) <= 1) ?? Number.MAX_SAFE_INTEGER;
          };
          if (!table.agree(own, listed, tells)) continue;
          // Agreed wages and bonuses make nobody's days a month.
          const areAgreed =
            !byDays && some.some((one) => kindOfGross(headings[one] ?? '') === 'wage' && isAgreed(one));
          return {
            column,
            kind: 'total',
            byDays: areAgreed,
            holdsExtras: true,
            extras,
            proof: byDays ? 'days' : 'sum',
          };
        }
    }
    return null;
  }

  /** Without a bonus it would leave somebody less than the least wage: it stands beside the "total". */
  const standsApart = (total: Amount, of: number) =>
    // "Maaş" makes all of it, too.
    gross.some(
      ({ column }) =>
        column !== of &&
        /^(maas|ucret)\b/.test(headings[column] ?? '') &&
        table.agree(table.amounts(column), total, (place) => paid(extras)(place) > 0 && total(place) > 0),
    ) ||
    // As does an agreed one for somebody's days: "Temel Ücret, Ödenecek Brüt".
    table.filled().some((column) => {
      const wage = table.amounts(column);
      return (
        column !== of &&
        AGREED.test(headings[column] ?? '') &&
        table.agree(
          (place) => Math.round(wage(place) * part(place)),
          total,
          (place) => paid(extras)(place) > 0 && total(place) > 0,
        )
      );
    }) ||
    // So it does where a day's wage makes all of it.
    table.filled().some((column) => {
      const ofDay = table.amounts(column);
      const ofDays: Amount = (place) => ofDay(place) * part(place) * FULL_MONTH;
      return table.agree(
        ofDays,
        total,
        (place) => paid(extras)(place) > 0 && total(place) > 0,
        () => FULL_MONTH,
      );
    }) ||
    places.some(
      (place) =>
        part(place) === 1 &&
        total(place) >= table.leastWage &&
        total(place) - paid(extras)(place) < table.leastWage * MOST_ROUNDED,
    );
  const ways = filled.flatMap(({ column, kind }): Way[] => {
    const isWhole = kind === 'total' && !standsApart(table.amounts(column), column);
    const way = { column, kind, byDays: false, holdsExtras: isWhole, extras };
    const within = { ...way, holdsExtras: true };
    if (kind === 'total') return [way];
    if (kind === 'earned') return [way, within];
    return [way, within, { ...way, byDays: true }, { ...within, byDays: true }];
  });
  const allowances = partsOf(readAllowances(table)).filter((some) => some.length);
  const bySum = provenBySum() ?? provenByAll();
  const byCount = bySum ? null : (provenByCount() ?? provenByShare());
  const byParts = bySum?.holdsExtras ? null : provenByParts(byCount);
  const proven = byParts ?? byCount ?? bySum;
  // A total shows itself what it holds.
  const payments = proven
    ? []
    : partsOf(
        readOtherPayments(
          table,
          // What the list works out from the pay is none of it.
          (heading) => mayBePaid(heading) && !namesPaidOut(heading) && !hasOwnSums([heading], []),
        ),
      );
  const guesses = payments
    .filter((some) => some.length)
    .flatMap((some) => [...allowances, []].map((named) => [...named, ...some]));
  const withAllowances = ways
    .filter((way) => !way.holdsExtras)
    .flatMap((way): Way[] => [
      ...allowances.map((some) => ({ ...way, extras: [...extras, ...some] })),
      ...guesses.map((some) => ({ ...way, extras: [...extras, ...some], isGuess: true })),
    ]);
  const [byHeading = { column: first.column, kind: first.kind, byDays: false, holdsExtras: false, extras }] =
    ways;
  // A sum of the wage and its days says nothing of what a total holds beside them.
  const likely =
    byParts ?? (proven && (proven.holdsExtras || byHeading.kind !== 'total') ? proven : byHeading);

  /** Of whom it holds that total gross − premiums − disability discount = the month's tax base. */
  function taxed(way: Way): { people: number; others: number } {
    const amount = amountOf(way);
    const bonuses = columnsOfExtras(extras);
    const found = monthBaseColumns(headings).flatMap((column) => {
      const base = table.amounts(column);
      const taken: Amount = (place) => amount(place) - base(place);
      const most = Math.max(...staff.map((_, place) => taken(place) || 0));
      return deductionsOf(table, amount, bonuses).map((deducted) => {
        // Above the ceiling everybody's premiums are the same.
        const isCapped = (place: number) => taken(place) === most && deducted(place) > most + 2;
        const gap: Amount = (place) =>
          isCapped(place) ? 0 : Math.abs(Math.max(amount(place) - deducted(place), 0) - base(place));
        const people = staff.filter(
          (_, place) => gap(place) <= 2 && deducted(place) > 0 && !isCapped(place),
        ).length;
        return { people, others: staff.filter((_, place) => gap(place) > 2).length };
      });
    });
    // Without a tax base the premiums tell of what they were taken.
    const premiums = way.kind && !found.length ? premiumsOf(table, bonuses) : [];
    for (const { amount: premium, rate } of premiums) {
      const largest = Math.max(...staff.map((_, place) => premium(place) || 0));
      const due = (place: number) => Math.round(amount(place) * rate(place));
      const isCapped = (place: number) => premium(place) === largest && due(place) > largest + 1;
      const told = [...staff.keys()].filter((place) => !isCapped(place));
      const people = told.filter((place) => premium(place) > 0 && Math.abs(due(place) - premium(place)) <= 1);
      found.push({ people: people.length, others: told.length - people.length });
    }
    const [best = { people: 0, others: staff.length }] = found
      .filter(({ people }) => people > 0)
      .sort((one, other) => one.others - other.others || other.people - one.people);
    return best;
  }
  /** Whatever its heading, of this column the premiums and the tax base may have been taken. */
  const unnamed = table.filled().flatMap((column): Way[] => {
    const isKnown = gross.some((one) => one.column === column) || namesExtra(headings[column] ?? '');
    return isKnown ? [] : [{ column, kind: null, byDays: false, holdsExtras: true, extras }];
  });
  const tried = [likely, ...ways, ...withAllowances, ...unnamed].map((one) => ({ way: one, ...taxed(one) }));
  // The premiums' base is the gross only of whoever stays between its bounds: it must be so of everybody.
  const isPremiumBase = ({ column }: Way) => /matrah$/.test(headings[column] ?? '');
  // Of somebody above the ceiling a wrong column tells nothing, the right one may.
  const bySurety = (one: (typeof tried)[number], other: (typeof tried)[number]) =>
    one.others - other.others || other.people - one.people;
  const mayBeMost = ({ way, people, others }: (typeof tried)[number]) =>
    way.isGuess ? people === staff.length : !others || !isPremiumBase(way);
  const ofMost = tried.reduce((best, one) => (bySurety(one, best) < 0 && mayBeMost(one) ? one : best));
  const byTax = ofMost.people && !ofMost.others ? ofMost.way : undefined;
  // A pensioner or a disabled employee of whom the list says nothing has another base than his colleagues.
  const way = byTax ?? (ofMost.people > 1 ? ofMost.way : likely);
  const proof: Earnings['proof'] = byTax ? 'tax' : way === proven ? proven.proof : null;
  const measure = proof ? null : measureOf(table, way.column);
  const isMonthly =
    !proof &&
    way.kind === 'wage' &&
    staff.some(({ days }) => partOf(days) < 1) &&
    // Where nobody has a full month's days, those that are counted are days of work.
    staff.some(({ days, isCounted }) => !isCounted || partOf(days) === 1) &&
    (RAISED.includes(headings[way.column] ?? '') || measure === 'month');
  const likeliest = tried
    .filter((one) => withAllowances.includes(one.way))
    .sort(bySurety)
    .slice(0, MOST_WITH_ALLOWANCES);
  // Beside agreed wages stands the net pay of a whole month, too: it doesn't show that they are those of the days.
  // Of amounts in kuruş it does.
  const isRoundInPart = staff.some(({ days }, place) => {
    const wage = table.amounts(way.column)(place);
    return partOf(days) < 1 && wage > 0 && (wage % ROUND_WAGE === 0 || wage === table.leastWage);
  });
  const areAgreed = isMonthly && isRoundInPart && !staff.some(({ isCounted }) => isCounted);
  const others = [...ways, ...likeliest.map((one) => one.way)]
    .filter((one) => one !== way && !(areAgreed && one.column === way.column && !one.byDays))
    .map((one) => ({ ...one, proof: null }));
  return [{ ...way, byDays: way.byDays || isMonthly, proof }, ...others].map((one) => ({
    ...one,
    gross: amountOf(one),
    monthlyWage,
    payOfDays,
    isOfDays:
      one.column === way.column &&
      !one.byDays &&
      ((way === bySum && bySum.proof === 'days') || (measure === 'days' && !mayBeAgreed(way.column))),
  }));
}

/** Wages are agreed in hundreds of lira; those of some days come to them by chance only. */
const WHOLE_LIRA = 1_00;
const TEN_LIRA = 10_00;
export const ROUND_WAGE = 100_00;
const ROUNDEST_WAGE = 1000_00;
const MUCH_MORE = 1.5;
const HALF_MONTH = 0.5;
const MOST_ROUNDED = 0.98;
const HALF_LIRA = 50;
const isNearMultiple = (amount: number, unit: number, slack: number): boolean =>
  Math.abs(amount - Math.round(amount / unit) * unit) <= slack;

/** What somebody was last paid for a whole month shows whether a part of one stands there with it, or with its share. */
function shownByLastWage({ staff }: StaffTable, wage: Amount): 'month' | 'days' | null {
  const whole = staff.flatMap(({ days, wageBefore }, place) =>
    partOf(days) === 1 && wageBefore ? [wage(place) > wageBefore] : [],
  );
  // 25 days of a wage that was raised by a fifth come to the former one. Fewer would take more than any raise.
  const areRaised = whole.length > 0 && whole.every(Boolean);
  const told = staff.flatMap(({ days, wageBefore = 0 }, place) => {
    const part = partOf(days);
    if (part === 1 || !wageBefore) return [];
    if (wage(place) === wageBefore) return areRaised && part * MUCH_MORE >= 1 ? [] : 'month';
    return Math.abs(wage(place) - wageBefore * part) <= HALF_LIRA ? 'days' : [];
  });
  const [only, another] = new Set(told);
  return another ? null : (only ?? null);
}

/**
 * Whether whoever worked a part of the month stands there with the wage of a full one: with what a colleague has for all
 * of it, or with a round amount that is no round wage's share for his days. Not where the wage stands beside it. Null where
 * the amounts don't show it.
 */
function measureOf(table: StaffTable, column: number): 'month' | 'days' | null {
  const wage = table.amounts(column);
  const partAt = (place: number) => partOf(table.staff[place]?.days ?? null);
  const places = [...table.staff.keys()].filter(
    (place) => wage(place) > 0 && Number.isInteger(table.staff[place]?.days ?? 0),
  );
  const fullWages = places.filter((place) => partAt(place) === 1).map(wage);
  const isDaysPay = table.filled().some((other) => {
    const agreed = table.amounts(other);
    return (
      isGrossHeading(table.headings[other] ?? '') &&
      places.every((place) =>
        partAt(place) === 1 ? agreed(place) <= wage(place) : agreed(place) > wage(place),
      )
    );
  });
  if (isDaysPay) return 'days';
  const shown = shownByLastWage(table, wage);
  if (shown) return shown;
  const areRaised =
    table.leastWage > 0 && fullWages.some((one) => one > table.leastWage && one % ROUND_WAGE !== 0);
  const isFullWage = (one: number) => fullWages.includes(one) || one === table.leastWage;
  // Where no colleague works part time, less than the least wage is the pay of somebody's days; not where another stands
  // there with a full one.
  const areAllFull =
    fullWages.length > 1 &&
    fullWages.every((one) => one >= table.leastWage) &&
    !places.some((place) => partAt(place) < 1 && isFullWage(wage(place)));
  const told = places.flatMap((place) => {
    const part = partAt(place);
    if (part === 1) return [];
    const [own, full] = [wage(place), wage(place) / part];
    const parts = [part, partOf(table.staff[place]?.premiumDays ?? null)].filter((one) => one < 1);
    // The pay of the days may have been rounded to whole lira.
    const isNear = (other: number) => parts.some((one) => Math.abs(own / one - other) <= HALF_LIRA / one);
    if (isFullWage(own)) return 'month';
    if (saysPartTime(table.staff[place]?.row ?? [])) return [];
    // So little is a part-timer's wage, or that of the days: it says nothing of the others.
    if (own < table.leastWage)
      return areAllFull || (part !== HALF_MONTH && isNear(table.leastWage)) ? 'days' : [];
    if (fullWages.some(isNear)) return 'days';
    const isRound = own % ROUND_WAGE === 0;
    // Of 31 days with three missing 28 are counted, and 27 of 30 are paid: 48.600 of 54.000.
    const paidPart = part - (table.monthLength - FULL_MONTH) / FULL_MONTH;
    // "60.000" for ten days among wages of 45.000: nobody there earns 180.000.
    const isTooMuch = fullWages.length > 0 && full > MUCH_MORE * Math.max(...fullWages, own);
    const isFullerShare =
      table.staff[place]?.isCounted === true &&
      !isTooMuch &&
      own % ROUNDEST_WAGE !== 0 &&
      isNearMultiple(own / paidPart, ROUNDEST_WAGE, HALF_LIRA / paidPart);
    // An agreed wage comes to such a share by chance, too.
    if (isFullerShare) return isRound ? 'perhaps days' : 'days';
    const isShare = isNearMultiple(full, ROUND_WAGE, HALF_LIRA / part);
    // A list that counts nobody's days of pay holds agreed wages.
    if (isRound && !table.staff[place]?.isCounted) return 'month';
    if (isRound !== isShare) return isRound ? 'month' : 'days';
    // Wages that were raised by a rate are agreed in kuruş, and hardly any days come to whole lira.
    const isWhole = table.leastWage > 0 && own % WHOLE_LIRA === 0;
    if (!isRound && (areRaised || isWhole) && !table.staff[place]?.isCounted) return 'month';
    if (!isRound) return [];
    if (isTooMuch) return 'month';
    // Of 58.000 and 72.500 the first was agreed.
    const [isRoundest, isShareOfRoundest] = [own, full].map((one) =>
      isNearMultiple(one, ROUNDEST_WAGE, HALF_LIRA / part),
    );
    return isRoundest && !isShareOfRoundest ? 'month' : [];
  });
  // By chance an agreed wage is what a colleague's comes to for those days.
  const countsNobody = !table.staff.some(({ isCounted }) => isCounted);
  // Hardly anybody's days come to just the least wage.
  const isLeast = places.some((place) => partAt(place) < 1 && wage(place) === table.leastWage);
  const isBelowLeast =
    areAllFull &&
    places.some(
      (place) =>
        partAt(place) < 1 && wage(place) < table.leastWage && !saysPartTime(table.staff[place]?.row ?? []),
    );
  if (isBelowLeast) return 'days';
  if (told.includes('month')) return isLeast || countsNobody || !told.includes('days') ? 'month' : null;
  const inPart = places.filter((place) => partAt(place) < 1);
  // A round amount may be agreed all the same, and less than the least wage is the days' or a part-timer's.
  const isSure = (place: number) => wage(place) < table.leastWage || wage(place) % ROUND_WAGE !== 0;
  const isSettled = inPart.filter((place) => wage(place) >= table.leastWage).length <= told.length;
  return table.leastWage > 0 && isSettled && inPart.every(isSure) ? 'days' : null;
}

/** All of them first, then fewer, none at last. */
function partsOf<Item>(items: readonly Item[]): Item[][] {
  const parts = items.reduce<Item[][]>(
    (found, item) => found.flatMap((part) => [[...part, item], part]),
    [[]],
  );
  return parts.sort((a, b) => b.length - a.length);
}
