// Among an account's movements, and below them, stand lines that only say how it stands: carried balances, sums, parts
// of what is open. Each would count its money once more; the account's own figures tell them from movements.
import type { Steps } from '../../data/steps.ts';
import { linesByOwner } from './account-lines.ts';
import type { LedgerLine } from './rows.ts';

/** "Bir önceki dönem", "Ocak sonu bakiyesi", "Sonraki aya devir": nothing but what an account stands at. */
const STANDING =
  /^(?=.*\b(kalan|bakiye|devir|devri|devr|nakl|nakil|yekun|toplam|onceki|evvelki|gecen))((bir|onceki|evvelki|gecen|gecmis|sonraki|gelecek|ertesi|bu|(donem|yil|hafta|sayfa|gun|hesap|hesab|borc|alacak|bakiye|devreden|devred|toplam|yekun|tutar|itibari)\p{L}*|ay(a|i|in|lik|dan|inin|ina|indan)?|sonu?|basi|cari|net|genel|ara|guncel|kapanis|kalan|devir|devri|nakli|nakil|tl|try|ocak|subat|mart|nisan|mayis|haziran|temmuz|agustos|eylul|ekim|kasim|aralik|\d+)(\P{L}+|$))+$/u;
/** It takes the balance out, for the next period to begin with. */
const HANDS_ON = /\b(sonraki|gelecek|ertesi)\b/;
const CARRIES = /\b(devir|devri|devreden|nakli|nakil|onceki|evvelki|gecen|acilis)\b/;

const OPENS_YEAR =
  /^((\d+ |yil\w* |donem\w* |hesap |cari |onceki |evvelki |gecen )*)(acilis|devir|devri|devreden|nakli)( (fisi?|kaydi|bakiye(si)?|yekun|devir|islemi|tutari?))*$/;

/** What the row of a line says beside its amounts. */
export interface LineSource {
  /** The balance that is printed beside it, without its side. */
  printedBalance(line: LedgerLine): number | null;
  /** Whether it has a day of its own, and not that of the line above. */
  isDated(line: LedgerLine): boolean;
  /** The words of its cells, folded: a column of its own may tell what kind of line it is. */
  texts(line: LedgerLine): readonly string[];
}

/** Some lists begin with their newest line. */
function isNewestFirst(lines: readonly LedgerLine[]): boolean {
  const [first, last] = [lines[0]?.txDate ?? '', lines.at(-1)?.txDate ?? ''];
  return first > last && lines.every(({ txDate }, at) => txDate <= (lines[at - 1]?.txDate ?? txDate));
}

/** About as many as are judged within one frame, whichever accounts they are of. */
const LINES_AT_ONCE = 2000;

interface StandingLines {
  found: ReadonlySet<LedgerLine>;
  /** Those that bring their account to zero: balances that are carried out, or payments. */
  unclear: readonly LedgerLine[];
}

export function* standingLines(lines: readonly LedgerLine[], source: LineSource): Steps<StandingLines> {
  const found = new Set<LedgerLine>();
  const unclear: LedgerLine[] = [];
  // A list by days has each account's lines among those of others.
  const accounts = yield* linesByOwner(lines);
  let worked = 0;
  for (const account of accounts.values()) {
    worked += account.length;
    if (worked > LINES_AT_ONCE) {
      worked = 0;
      yield;
    }
    if (account.length < 2) continue;
    const isReversed = isNewestFirst(account);
    const inOrder = withoutStanding(isReversed ? account.toReversed() : account, source, found, unclear);
    for (const line of partsOf(inOrder, source)) found.add(line);
    const whole = inOrder.filter((line) => !found.has(line));
    const movements = isReversed ? whole.toReversed() : whole;
    // An opening ends a list that begins with its newest line.
    const isOpening = (line: LedgerLine) =>
      isReversed && source.texts(line).some((text) => CARRIES.test(text));
    const others = movements.filter((line) => !isOpening(line));
    const tails = [...unbalancedTail(movements, source), ...undatedTail(others, source, unclear)];
    for (const line of tails) found.add(line);
  }
  const last = lines.at(-1);
  if (
    last &&
    isTotalOfAll(
      last,
      lines.slice(0, -1).filter((line) => !found.has(line)),
    )
  )
    found.add(last);
  return { found, unclear: unclear.filter((line) => !found.has(line)) };
}

const netOf = ({ debitMinor, creditMinor }: LedgerLine): number => Number(debitMinor - creditMinor);
const hasNumber = ({ documentNo }: LedgerLine): boolean => /\d/.test(documentNo ?? '');

/** Below the last account may stand the sum of all. */
const isTotalOfAll = (last: LedgerLine, others: readonly LedgerLine[]): boolean =>
  !hasNumber(last) &&
  !(last.description && others.length < 3) &&
  others.length > 1 &&
  others.every(hasNumber) &&
  netOf(last) !== 0 &&
  others.reduce((total, line) => total + netOf(line), 0) === netOf(last);

/**
 * A line without a document whose amount is the balance above it, and which is called so or leaves the printed balance
 * as it was; or one with both sums of the lines above it. A new year's opening is no such line.
 */
function withoutStanding(
  lines: readonly LedgerLine[],
  { printedBalance, isDated, texts }: LineSource,
  found: Set<LedgerLine>,
  unclear: LedgerLine[],
): LedgerLine[] {
  const none = { debit: 0n, credit: 0n, count: 0 };
  let [sinceSum, sinceStart] = [none, none];
  let [hasMoved, runs, haveNumbers] = [false, false, true];
  let areNumbered = true;
  let printed: number | null = null;
  let last: LedgerLine | undefined;
  /** What the sums found so far are called. */
  const sumNames = new Set<string>();
  const sizes = new Set<number>();
  return lines.filter((line, at) => {
    const { txDate, debitMinor, creditMinor } = line;
    const goesOn = last && last.txDate <= txDate && last.txDate.slice(0, 4) === txDate.slice(0, 4);
    const own = netOf(line);
    const size = Math.abs(own);
    const { debit, credit } = sinceStart;
    const net = Number(debit - credit);
    const reopens = last !== undefined && hasMoved && reopensYear(line, last, texts(line), areNumbered);
    last = line;
    if (reopens && own === net && size > 0) {
      found.add(line);
      return false;
    }
    // What the old year hands on, the new one begins with.
    const next = lines[at + 1];
    const isHandedOn = own === -net && next !== undefined && netOf(next) === net && next.txDate > txDate;
    if (reopens && net !== 0 && !isHandedOn) unclear.push(line);
    const balance = printedBalance(line);
    const isDocument = hasNumber(line);
    const isUnmoved = size > 0 && balance !== null && balance === printed && size !== 2 * balance;
    const words = isDocument && !isUnmoved ? [] : texts(line);
    const text = words.join(' ');
    // A cancelled invoice, a delivery that nobody has invoiced yet, a row that a new page repeats.
    const isNone = isUnmoved && runs;
    if ((hasMoved || isNone) && goesOn && (!isDocument || isUnmoved)) {
      const isNamed =
        words.some((cell) => STANDING.test(cell)) &&
        (sinceStart.count > 1 || haveNumbers || !text.includes('kalan'));
      const isMoved = balance !== null && printed !== null && balance === 2 * size;
      const isSame = size > 0 && (own === net || (own === -net && HANDS_ON.test(text)));
      const sums = [sinceSum, sinceStart].filter(
        ({ debit, credit, count }) => count && debit === debitMinor && credit === creditMinor,
      );
      const isSum = sums.some(({ count }) => count > 1) && debitMinor !== 0n && creditMinor !== 0n;
      const { description } = line;
      const isCalledSum = isNamed || (description !== null && sumNames.has(description));
      const isOnlySum = haveNumbers && balance === null;
      const isBare =
        isOnlySum &&
        (sums.some(({ count }) => isCalledSum || !isDated(line) || (count > 1 && !description)) ||
          (!description && sinceStart.count > 1 && isSame));
      const isNamedSum = isNamed && sums.length > 0 && balance !== null && balance === printed;
      const stands = isNamedSum || (isNamed && !isMoved && (isSame || (isUnmoved && size === balance)));
      if (isNone || (isDocument ? stands && isUnmoved : stands || isSum || isBare)) {
        found.add(line);
        if (description) sumNames.add(description);
        sinceSum = none;
        return false;
      }
      // Words may call it a sum that nobody foresaw.
      if (isOnlySum && sums.some(({ count }) => count > 1)) unclear.push(line);
      // "Ödenmesi gereken": an amount that nothing had before, and that is what all came to.
      const isBalance = own === net && debit > 0n && credit > 0n && !sizes.has(size);
      if (isBalance && balance === null && !isDocument && line === lines.at(-1)) unclear.push(line);
      if (
        isNamed &&
        size > 0 &&
        own === -net &&
        line === lines.at(-1) &&
        words.some((cell) => /^(kalan|bakiye)\b/.test(cell))
      )
        unclear.push(line);
    }
    const withLine = ({ debit, credit, count }: typeof none) => ({
      debit: debit + debitMinor,
      credit: credit + creditMinor,
      count: count + 1,
    });
    [sinceSum, sinceStart] = [withLine(sinceSum), withLine(sinceStart)];
    sizes.add(size);
    hasMoved ||= !CARRIES.test(text);
    haveNumbers &&= isDocument;
    // An opening without a word may begin the first year, too.
    areNumbered &&= isDocument || (sinceStart.count === 1 && txDate.endsWith('-01-01'));
    // A balance may change its side, which isn't printed everywhere.
    const before = printed ?? 0;
    runs = balance !== null && size > 0 && [Math.abs(balance - before), balance + before].includes(size);
    printed = balance;
    return true;
  });
}

/**
 * At a year's turn an account may be opened anew with what it had: dated on the old year's last day or on the new one's first
 * days, or without a word on the first. Whoever reads the ledger knows what is called an opening on the first day itself.
 */
function reopensYear(
  line: LedgerLine,
  last: LedgerLine,
  texts: readonly string[],
  haveNumbers: boolean,
): boolean {
  const [day, before] = [line.txDate, last.txDate];
  const isTurn = day.endsWith('-12-31')
    ? before < day
    : before.slice(0, 4) < day.slice(0, 4) && day.slice(5) < '01-08';
  if (!isTurn) return false;
  const isFirst = day.endsWith('-01-01');
  if (texts.some((text) => OPENS_YEAR.test(text))) return !isFirst;
  return isFirst && haveNumbers && !line.description && !hasNumber(line);
}

/** The largest VAT that stands on top of an invoice's items. */
const MOST_WITH_VAT = 1.2;

/**
 * What an invoice is made up of may stand below it, without a day and a document: the balances go on as if it weren't there,
 * or it adds up to each invoice, with or without its VAT.
 */
function partsOf(
  lines: readonly LedgerLine[],
  { isDated, printedBalance }: LineSource,
): readonly LedgerLine[] {
  const isPart = (line: LedgerLine) => !isDated(line) && !hasNumber(line) && printedBalance(line) === null;
  const runs: { above: LedgerLine; parts: LedgerLine[]; next?: LedgerLine }[] = [];
  let last: LedgerLine | undefined;
  for (const line of lines) {
    const run = runs.at(-1);
    if (!isPart(line)) {
      if (run && !run.next) run.next = line;
      last = line;
    } else if (last && run?.above === last) run.parts.push(line);
    else if (last) runs.push({ above: last, parts: [line] });
  }
  const sumOf = (parts: readonly LedgerLine[]) => parts.reduce((sum, line) => sum + netOf(line), 0);
  const isLeftOut = ({ above, parts, next }: (typeof runs)[number]) => {
    const [from, to] = [printedBalance(above), next ? printedBalance(next) : null];
    if (!next || from === null || to === null) return false;
    const follows = (net: number) => [from, -from].some((balance) => Math.abs(balance + net) === to);
    return follows(netOf(next)) && !follows(netOf(next) + sumOf(parts));
  };
  const isMadeUp = ({ above, parts }: (typeof runs)[number]) => {
    const share = netOf(above) / sumOf(parts);
    return hasNumber(above) && share >= 1 && share <= MOST_WITH_VAT;
  };
  const areParts = runs.some(({ parts }) => parts.length > 1) && runs.every(isMadeUp);
  return runs.filter((run) => areParts || isLeftOut(run)).flatMap(({ parts }) => parts);
}

/** Where each movement has its balance beside it, what follows without one is another list: open cheques, what is due. */
function unbalancedTail(lines: readonly LedgerLine[], { printedBalance }: LineSource): readonly LedgerLine[] {
  let net = 0;
  for (const [at, line] of lines.entries()) {
    const balance = printedBalance(line);
    const after = net + netOf(line);
    // A balance of zero may be left blank.
    if (balance === null && after !== 0) {
      const tail = lines.slice(at);
      const shapes = new Set(lines.slice(0, at).filter(hasNumber).map(shapeOf));
      const isOther =
        at > 0 && (at > 1 || !tail.some(hasNumber)) && !tail.some((other) => shapes.has(shapeOf(other)));
      return isOther && tail.every((other) => printedBalance(other) === null) ? tail : [];
    }
    if (balance !== null && balance !== Math.abs(after)) return [];
    net = after;
  }
  return [];
}

/** "FTR2025-12" and "FTR2025-13" */
const shapeOf = ({ documentNo }: LedgerLine): string =>
  (documentNo ?? '').replace(/\d+/g, '9').replace(/\p{L}+/gu, 'A');

/** What stands undated below the movements and sums up to them: their number with their sum, or what is due and what isn't. */
function undatedTail(
  lines: readonly LedgerLine[],
  { isDated, printedBalance }: LineSource,
  unclear: LedgerLine[],
): readonly LedgerLine[] {
  const dated = lines.filter(isDated);
  const shapes = new Set(dated.filter(hasNumber).map(shapeOf));
  const isMovement = (line: LedgerLine) =>
    isDated(line) ||
    printedBalance(line) !== null ||
    (hasNumber(line) && shapes.has(shapeOf(line)) && line.documentNo !== String(dated.length));
  const begin = lines.findLastIndex(isMovement) + 1;
  const movements = lines.slice(0, begin);
  const tail = lines.slice(begin);
  const haveNumbers = movements.every(hasNumber);
  if (!tail.length || !movements.length || (movements.length < 2 && !haveNumbers)) return [];
  const sum = (of: readonly LedgerLine[]) => of.reduce((total, line) => total + netOf(line), 0);
  const net = sum(movements);
  if (net && (sum(tail) === net || tail.some((line) => netOf(line) === net))) return tail;
  if (haveNumbers && dated.length === movements.length) unclear.push(...tail);
  return [];
}
