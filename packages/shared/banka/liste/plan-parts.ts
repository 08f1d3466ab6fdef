// What is due of an instalment. Beside its amount may stand its interest and taxes, which the amount holds or not, and
// what of it was paid already.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { namesTotal, TOLERATED_MINOR } from '../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import { isVatOf } from '../../sheets/vat-rates.ts';
import { parseImportMoney } from './cells.ts';

export const PRINCIPAL = /^(taksit )?ana ?para( (tutari?|odemesi|borcu))?$/;
/** A participation bank's loans have a share in the profit in its place. */
export const INTEREST = /^((taksit |akdi |devre )?faiz(i)?|kar( payi)?)( (tutari?|odemesi|borcu))?$/;
const LEFT_OF_LOAN =
  /^(kalan|faizli) (ana ?para|bakiye|kredi|borc)( (tutari?|bakiyesi))?$|^(ana ?para )?bakiye(si)?$/;
/** "Faizli Bakiye" beside it doesn't fall by what is paid back. */
const LEFT_OF_PRINCIPAL = /^kalan ana ?para/;
const INSURANCE = /\bsigorta/;
/** No plan holds it, only what became of it; "Gecikme Günü" is no money. */
const OF_DELAY = /^gecikme (?!gun|sure|tarih|durum|ay)/;
const VAT = /^kdv( tutari?)?$/;
/** What is paid beside an instalment; also beside a lessor's rent. */
export const ADDED =
  /^(toplam )?(kdv|bsmv|kkdf|(gider )?vergi(si|ler|leri)?|(vergi (ve )?)?fon(lar)?|(hayat |kredi )?sigorta(si)?|masraf|komisyon|ucret|vade farki|gecikme (faizi|zammi|cezasi))( (tutari?|primi?|bedeli))?$/;
/** What the state or a fund pays of an instalment. KKDF, the "Kaynak Kullanımını Destekleme Fonu", is a tax. */
const SUPPORT = /^(?!.*destekleme fonu).*(destek|desteg|katki|subvans)/;
export const namesSupport = (heading: Cell): boolean => SUPPORT.test(normalizeImportText(heading));
export const supportIn = (row: Row, headings: Row): number =>
  headings.reduce<number>(
    (sum, heading, column) => sum + (namesSupport(heading) ? (parseImportMoney(row[column]) ?? 0) : 0),
    0,
  );
/** What stands beside a principal and is no money that is paid with it. */
export const NO_PART =
  /kalan|bakiye|toplam|taksit|oden|odeme|tahsil|tarih|vade$|gun|oran|%|durum|sira|sayisi|\b(no|kur|kuru|ay|donem)$|^$/;
/** Names the whole of what is to be paid. */
const WHOLE = /taksit|odeme|odenecek|toplam|aylik|dahil|installment|payment/;
/** Days between instalments differ, and a bank rounds. */
const MOST_RATE_SPREAD = 0.15;
const FEWEST_FOR_RATES = 3;

interface Instalment {
  amount: number;
  principal: number;
  interest: number;
  added: number;
  /** Of what was added; it may be paid on top of all else. */
  insurance: number;
  vat: number;
  /** What is left of the loan behind it. */
  left: number | null;
}

/** What stands beside an amount without being in it. */
type Beside = 'nothing' | 'insurance' | 'taxes' | 'interest and taxes';
const BESIDE: readonly Beside[] = ['nothing', 'insurance', 'taxes', 'interest and taxes'];

function besideOf({ interest, added, insurance }: Instalment, beside: Beside): number {
  if (beside === 'nothing') return 0;
  if (beside === 'insurance') return insurance;
  return beside === 'taxes' ? added : added + interest;
}

/** The principal in an amount that has this beside it. */
const principalIn = (one: Instalment, beside: Beside): number =>
  one.amount + besideOf(one, beside) - one.interest - one.added;

const isSame = (a: number, b: number) => Math.abs(a - b) <= 1;

/** How much the rate of interest on what is left changes from one instalment to the next. */
function rateSpread(instalments: readonly Instalment[], beside: Beside): number {
  let left = 0;
  const rates = instalments.toReversed().map((one) => {
    left += principalIn(one, beside);
    return one.interest / left;
  });
  const [least, most] = [Math.min(...rates), Math.max(...rates)];
  return least > 0 ? most / least - 1 : Number.POSITIVE_INFINITY;
}

/** By the loan's own figures: its principal, what is left of it, or its rate; none where they don't tell. */
function provenBeside(instalments: readonly Instalment[]): Beside | null {
  const areVat = instalments.every(({ amount, vat }) => vat && isVatOf(vat, amount));
  if (areVat) return 'taxes';
  const fits = (check: (one: Instalment, beside: Beside, at: number) => boolean) =>
    BESIDE.find((beside) => instalments.every((one, at) => check(one, beside, at))) ?? null;
  if (instalments.some(({ principal }) => principal))
    return fits((one, beside) => isSame(principalIn(one, beside), one.principal));
  const steps = instalments.map(({ left }, at) => {
    const before = instalments[at - 1]?.left;
    return left === null || before === null || before === undefined ? null : before - left;
  });
  if (steps.some((step) => step !== null && step > 0)) {
    const found = fits((one, beside, at) => {
      const step = steps[at];
      return step === null || step === undefined || isSame(principalIn(one, beside), step);
    });
    if (found) return found;
  }
  if (instalments.length < FEWEST_FOR_RATES || !instalments.every(({ interest }) => interest)) return null;
  const spreads = BESIDE.filter((beside) => beside !== 'insurance').map((beside) => ({
    beside,
    spread: rateSpread(instalments, beside),
  }));
  const [best, next] = spreads.sort((a, b) => a.spread - b.spread);
  return best && next && best.spread <= MOST_RATE_SPREAD && next.spread > 2 * best.spread
    ? best.beside
    : null;
}

/** The rows below the headings that hold an amount, without those that add up others. */
function instalmentRows(rows: readonly Row[], header: number, amount: number): Row[] {
  let [sum, count] = [0, 0];
  return rows.slice(header + 1).filter((row) => {
    const own = parseImportMoney(row[amount]);
    if (!own || row.some(namesTotal) || (count > 1 && own === sum)) return false;
    sum += own;
    count++;
    return true;
  });
}

/** What each row's instalment has beside its amount, and the headings of what was taken for granted. */
export function besideAmounts(rows: readonly Row[], header: number, amount: number) {
  const headings = Array.from(rows[header] ?? [], normalizeImportText);
  const sumOf = (row: Row, wanted: RegExp) =>
    headings.reduce(
      (sum, heading, column) =>
        sum + (column !== amount && wanted.test(heading) ? (parseImportMoney(row[column]) ?? 0) : 0),
      0,
    );
  // "Kur Farkı": where nothing but the principal is named as an amount, all that stands beside it is paid with it.
  const unnamed = PRINCIPAL.test(headings[amount] ?? '')
    ? [...headings.entries()].flatMap(([column, name]) =>
        column !== amount && ![NO_PART, PRINCIPAL, INTEREST, ADDED, SUPPORT].some((known) => known.test(name))
          ? [column]
          : [],
      )
    : [];
  const leftColumn =
    [LEFT_OF_PRINCIPAL, LEFT_OF_LOAN]
      .map((left) => headings.findIndex((heading, column) => column !== amount && left.test(heading)))
      .find((column) => column >= 0) ?? -1;
  const partsOf = (row: Row): Instalment => ({
    amount: parseImportMoney(row[amount]) ?? 0,
    principal: sumOf(row, PRINCIPAL),
    interest: sumOf(row, INTEREST),
    added: sumOf(row, ADDED) + unnamed.reduce((sum, column) => sum + (parseImportMoney(row[column]) ?? 0), 0),
    insurance: sumOf(row, INSURANCE),
    vat: sumOf(row, VAT),
    left: parseImportMoney(row[leftColumn]),
  });
  const instalments = instalmentRows(rows, header, amount).map(partsOf);
  const heading = headings[amount] ?? '';
  const hasOthers = instalments.some(({ interest, added }) => interest + added);
  // Whatever its parts are called, they add up to it.
  const isSum = instalmentRows(rows, header, amount).every((row) => {
    const parts = headings.flatMap((name, column) =>
      column !== amount && !NO_PART.test(name) ? (parseImportMoney(row[column]) ?? 0) : [],
    );
    return (
      sumOf(row, PRINCIPAL) > 0 &&
      parts.reduce((sum, part) => sum + part, 0) === parseImportMoney(row[amount])
    );
  });
  // "Toplam Ödeme" beside the instalment and its insurance
  const holdsAdded = headings.some(
    (name, column) =>
      column !== amount &&
      !NO_AMOUNT_LEFT.test(name) &&
      instalmentRows(rows, header, amount).every((row) =>
        isSame((parseImportMoney(row[column]) ?? 0) + sumOf(row, ADDED), parseImportMoney(row[amount]) ?? 0),
      ),
  );
  const proven = PRINCIPAL.test(heading)
    ? 'interest and taxes'
    : (isSum || (holdsAdded && instalments.some(({ added }) => added))) && instalments.length
      ? 'nothing'
      : provenBeside(instalments);
  const isAssumed = !proven && hasOthers && !WHOLE.test(heading);
  const beside = proven ?? (isAssumed ? 'interest and taxes' : 'nothing');
  const isOnTop = !proven && !isAssumed;
  const unnamedHeadings = unnamed.flatMap((column) =>
    instalmentRows(rows, header, amount).some((row) => parseImportMoney(row[column]))
      ? [cellText(rows[header]?.[column])]
      : [],
  );
  const others = (rows[header] ?? []).flatMap((cell, column) =>
    INTEREST.test(headings[column] ?? '') || ADDED.test(headings[column] ?? '') ? [cellText(cell)] : [],
  );
  const delayed = instalmentRows(rows, header, amount);
  const holdsDelay = headings.some(
    (_, column) =>
      column !== amount &&
      delayed.some((row) => sumOf(row, OF_DELAY)) &&
      delayed.every(
        (row) =>
          (parseImportMoney(row[column]) ?? 0) + sumOf(row, OF_DELAY) ===
          (parseImportMoney(row[amount]) ?? 0),
      ),
  );
  // Above the principal beside it an amount holds more than that.
  const isOpen = instalmentRows(rows, header, amount).some(
    (row) => sumOf(row, INTEREST) + sumOf(row, ADDED) - sumOf(row, OF_DELAY) > 0 && !sumOf(row, PRINCIPAL),
  );
  return {
    of: (row: Row): number =>
      besideOf(partsOf(row), beside) + (isOnTop && !holdsDelay ? sumOf(row, OF_DELAY) : 0),
    assumed: isAssumed ? others : unnamedHeadings,
    /** What the amounts were taken to hold without a proof. */
    held: !proven && !isAssumed && isOpen ? others : [],
  };
}

const isNear = (a: number, b: number) => Math.abs(a - b) <= TOLERATED_MINOR;
const NO_AMOUNT_LEFT = /kalan|bakiye/;
const MOST = 0.6;

/** The rows whose amounts contradict each other where those of most others don't: a wrong amount, or a row that is missing. */
export function oddInstalments(rows: readonly Row[], header: number, amount: number) {
  const headings = Array.from(rows[header] ?? [], normalizeImportText);
  const minorIn = (row: Row, wanted: RegExp) =>
    headings.reduce(
      (sum, heading, column) =>
        sum + (column !== amount && wanted.test(heading) ? (parseImportMoney(row[column]) ?? 0) : 0),
      0,
    );
  const left = headings.findIndex((heading, column) => column !== amount && LEFT_OF_LOAN.test(heading));
  const instalments = instalmentRows(rows, header, amount).map((row) => ({
    row,
    own: parseImportMoney(row[amount]) ?? 0,
    principal: minorIn(row, PRINCIPAL),
    interest: minorIn(row, INTEREST),
    added: minorIn(row, ADDED),
    left: parseImportMoney(row[left]),
  }));
  type Part = (typeof instalments)[number];
  const checks: ((one: Part, before: Part | undefined) => boolean)[] = [
    ({ own, principal, interest, added }) => isNear(own, principal + interest + added),
    ({ own, principal, interest }) => isNear(own, principal + interest),
    (one, before) => !before || isNear((before.left ?? 0) - one.principal, one.left ?? 0),
  ];
  const failing = checks.map((fits) => instalments.filter((one, at) => !fits(one, instalments[at - 1])));
  const isFew = (own: readonly Part[] = []) => own.length <= instalments.length * (1 - MOST);
  const [whole, withoutAdded, steps] = failing;
  if (!instalments.every(({ principal }) => principal)) return { odd: [], leftMinor: 0 };
  const [ofSum] = [whole, withoutAdded].filter(isFew).sort((a, b) => (a?.length ?? 0) - (b?.length ?? 0));
  const ofSteps = instalments.every(({ left: own }) => own !== null) && isFew(steps) ? steps : [];
  const areProven = ofSteps !== undefined && steps?.length === 0 && instalments.length > 1;
  return {
    odd: [...new Set([...(ofSum ?? []), ...(ofSteps ?? [])].map(({ row }) => row))],
    /** Of the loan behind its last instalment. */
    leftMinor: (areProven && instalments.at(-1)?.left) || 0,
  };
}

const PAID = /^(odenen|tahsil edilen|kapanan|kapatilan|yapilan odeme)( taksit)?( (tutari?|miktari?|kisim))?$/;
const MAYBE_PAID = /^(?!.*(ana ?para|faiz|tarih|toplam)).*\b(oden\w*|odeme\w*|tahsil\w*|yat(an|irilan))\b/;
const LEFT = /^(kalan|odenmeyen|acik|odenecek kalan)( taksit)?( (tutari?|miktari?|borc|borcu|bakiye))?$/;

/** The earlier instalments are paid whole, at most one in part, and the later ones not at all. */
function areInTurn(paid: readonly { own: number; minor: number }[]): boolean {
  const open = paid.findIndex(({ own, minor }) => minor < own);
  return (
    open >= 0 &&
    paid.every(({ own, minor }, at) => (at < open ? minor === own : at > open ? !minor : minor >= 0)) &&
    paid.some(({ minor }) => minor)
  );
}

/**
 * How much of each row's instalment was paid: as a column says, or as the turn in which amounts stand there proves. What
 * is left of the loan falls from row to row.
 */
export function paidOfAmounts(rows: readonly Row[], header: number, amount: number): (row: Row) => number {
  const headings = Array.from(rows[header] ?? [], normalizeImportText);
  const minorIn = (row: Row, column: number) => parseImportMoney(row[column]) ?? 0;
  const instalments = instalmentRows(rows, header, amount);
  const paidBy = (paidOf: (row: Row) => number) =>
    areInTurn(instalments.map((row) => ({ own: minorIn(row, amount), minor: paidOf(row) })));
  const named = headings.findIndex((heading, column) => column !== amount && PAID.test(heading));
  if (named >= 0) return (row) => minorIn(row, named);
  const ways = headings.flatMap((heading, column) => {
    if (column === amount) return [];
    // "Ödenecek Kalan" speaks of a payment, too.
    return [
      ...(MAYBE_PAID.test(heading) ? [(row: Row) => minorIn(row, column)] : []),
      ...(LEFT.test(heading) ? [(row: Row) => minorIn(row, amount) - minorIn(row, column)] : []),
    ];
  });
  // "Ödenen Anapara" and "Ödenen Faiz"
  const inParts = headings.flatMap((heading, column) => (/^oden(en|mis) \S+$/.test(heading) ? [column] : []));
  ways.push((row) => inParts.reduce((sum, column) => sum + minorIn(row, column), 0));
  return ways.find(paidBy) ?? (() => 0);
}
