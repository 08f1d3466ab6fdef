/*
 * Turns trial-balance lines into a balance sheet. Lines are first gathered into two-digit groups
 * with the sign of their side, then groups into sections and sections into the two totals. If
 * income and expense accounts are still open, their net result is added to equity as an estimated
 * group, but only after a first set of sections has shown that equity lacks it. Figures are built
 * alongside the amounts and name their sources at each level, so an estimate in one group marks
 * the totals above it. The work is a generator that pauses between steps; `buildBalanceSheet` runs
 * it in one go.
 */
import { atOnce, forEachInSteps, type Steps } from '../../../data/steps.ts';
import { type Decimal, moneyEquals, toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, type FigureStatus, figure } from '../../../money/figure.ts';
import { formatInteger, formatTRY } from '../../../text/display.ts';
import { findGroup, groupItemCode } from '../chart/groups.ts';
import {
  ASSET_SECTIONS,
  isAssetSection,
  SECTION_ITEM_CODES,
  SECTION_LABELS,
  SECTION_ORDER,
  type Section,
  SOURCE_SECTIONS,
  sectionForClass,
} from '../chart/sections.ts';
import { lacksBalanceSheet, UNKNOWN_BALANCE } from '../lines/income-alone.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { mizanRef, tabloRef } from '../lines/source-refs.ts';
import { creditNetOf, debitNetOf, linesUnder, sumOf } from '../lines/sums.ts';
import type {
  BalanceGroup,
  BalanceSection,
  BalanceSheet,
  LineSource,
  StatementWarning,
} from './balance-sheet.ts';

const RESULT_GROUP = '59';
const SYNTHETIC_LABEL = 'Dönem Net Kârı (Zararı) – açık hesaplardan (tahmini)';
const SYNTHETIC_NOTE =
  'Dönem sonucu mizandaki açık gelir/gider hesaplarından türetildi; kesin mizanla doğrulanmalıdır.';
const SYNTHETIC_SECTION_NOTE = 'Toplam, açık hesaplardan türetilen dönem sonucunu içerir (tahmini).';
/** What the sheet says of a derived result, on its line and on the totals above it. */
export const DERIVED_RESULT_NOTES: readonly string[] = [SYNTHETIC_NOTE, SYNTHETIC_SECTION_NOTE];

/** Lines whose code tells no place in the sheet: their amounts are missing from it. */
export const LEFT_OUT_WARNING = 'BILANCO_DISI_SATIR';
/** Accounts of a group that the chart leaves empty; they stand in the section of their class. */
export const UNKNOWN_GROUP_WARNING = 'TANIMSIZ_GRUP';

/** Places every account in its group and section. The lines must hold each balance once, without parent accounts. */
export const buildBalanceSheet = (lines: readonly ParsedMizanLine[]): BalanceSheet =>
  atOnce(balanceSheetInSteps(lines));

export function* balanceSheetInSteps(lines: readonly ParsedMizanLine[]): Steps<BalanceSheet> {
  const open = linesUnder(lines, ['6', '7']);
  // Credit less debit, so a profit is positive: income of 100 and costs of 60 give 40.
  const openPnl = toMoney(sumOf(open, creditNetOf));
  const { groups, unplaced } = yield* placeLines(lines);
  const placed = sectionsOf(groups);
  // Decided on the sections without the derived group, since the gap it would fill has to be
  // visible. The sections are then built anew, as their totals and figures have to include it.
  const hasSyntheticPnl = equityLacksOpenResult(lines, placed, openPnl);
  const sections = hasSyntheticPnl ? sectionsOf([...groups, syntheticGroup(open, openPnl)]) : placed;

  const totalAssetsFigure = totalFigure(sections, ASSET_SECTIONS);
  const totalLiabilitiesEquityFigure = totalFigure(sections, SOURCE_SECTIONS);
  const totalAssets = totalOf(sections, ASSET_SECTIONS);
  const totalLiabilitiesEquity = totalOf(sections, SOURCE_SECTIONS);
  const balanced = moneyEquals(totalAssets, totalLiabilitiesEquity);
  yield;
  // Taken as a credit net to match assets less sources. Assets of 250 against sources of 240
  // differ by 10, which a credit of 10 on 900 explains.
  const offBalance = sumOf(linesUnder(lines, ['9']), creditNetOf);
  const isUnknown = lacksBalanceSheet(lines);
  // For lines without a balance sheet only the figures of sections and totals are replaced; the
  // plain amounts stay as computed. `groups` is passed to the warning without the derived group,
  // so only groups made from lines are checked.
  return {
    sections: isUnknown ? sections.map((section) => ({ ...section, figure: UNKNOWN_BALANCE })) : sections,
    totalAssets,
    totalLiabilitiesEquity,
    totalAssetsFigure: isUnknown ? UNKNOWN_BALANCE : totalAssetsFigure,
    totalLiabilitiesEquityFigure: isUnknown ? UNKNOWN_BALANCE : totalLiabilitiesEquityFigure,
    balanced,
    openPnl,
    hasSyntheticPnl,
    imbalanceFromOffBalance: !balanced && moneyEquals(totalAssets.minus(totalLiabilitiesEquity), offBalance),
    warnings: [...leftOutWarning(unplaced), ...unknownGroupWarning(groups), ...overdraftWarning(lines)],
  };
}

/**
 * Where all debits equal all credits, the open result is what equity lacks. It also is when the accounts of
 * classes 1 to 7 agree among themselves and only the off-balance accounts were kept on one side.
 */
function equityLacksOpenResult(
  lines: readonly ParsedMizanLine[],
  sections: readonly BalanceSection[],
  openPnl: Decimal,
): boolean {
  // Without this, closed and balanced books would have a gap of zero equal to a result of zero,
  // and would get an empty estimated group.
  if (openPnl.isZero()) return false;
  const difference = totalOf(sections, ASSET_SECTIONS).minus(totalOf(sections, SOURCE_SECTIONS));
  // The first check ignores class 9: 240 - 200 equals an open profit of 40 even if 900 stands
  // alone. The second covers an entry against class 9, where the gap is 50 and the profit 40 but
  // the whole list adds up to zero. If both fail, a line may be missing and nothing is derived.
  return moneyEquals(difference, openPnl) || moneyEquals(sumOf(lines, debitNetOf), ZERO);
}

interface Place {
  section: Section;
  groupCode: string;
}

/**
 * Needs two leading digits and a class that has a section. `8` and `X1` fail on the digits, and a
 * code such as 600 has no section, so it gets no place either.
 */
function placeOf(accountCode: string): Place | undefined {
  const groupCode = /^\d{2}/.exec(accountCode.trim())?.[0];
  const section = groupCode && sectionForClass(groupCode.charAt(0));
  return section ? { section, groupCode } : undefined;
}

function* placeLines(
  lines: readonly ParsedMizanLine[],
): Steps<{ groups: BalanceGroup[]; unplaced: ParsedMizanLine[] }> {
  const unplaced: ParsedMizanLine[] = [];
  const sourcesByGroup = new Map<string, LineSource[]>();
  yield* forEachInSteps(lines, (line) => {
    const place = placeOf(line.accountCode);
    const net = debitNetOf(line);
    // Comes before the check of the place, so that an account without a balance isn't reported as
    // left out.
    if (net.isZero()) return;
    if (!place) {
      unplaced.push(line);
      return;
    }
    const sources = sourcesByGroup.get(place.groupCode) ?? [];
    // Sources are stored with the sign turned, so a credit counts as positive there. Contra
    // accounts then lower their own side: a credit of 50 on 257 gives -50 among the assets, a
    // debit of 100 on 501 gives -100 in equity.
    sources.push({ lineRef: line, amount: toMoney(isAssetSection(place.section) ? net : ZERO.minus(net)) });
    sourcesByGroup.set(place.groupCode, sources);
  });
  const groups: BalanceGroup[] = [];
  // The codes have two digits each, so sorting them as text gives their numeric order, whatever
  // the order of the lines.
  for (const code of [...sourcesByGroup.keys()].sort()) {
    const place = placeOf(code);
    if (place) groups.push(groupOf(place, sourcesByGroup.get(code) ?? []));
    yield;
  }
  return { groups, unplaced };
}

/**
 * The amount may be zero where balances cancel out; the group is kept with its sources. A code
 * that the chart lacks gets a label that says so.
 */
function groupOf({ section, groupCode }: Place, sources: readonly LineSource[]): BalanceGroup {
  const amount = toMoney(sumOf(sources, (source) => source.amount));
  return {
    itemCode: groupItemCode(section, groupCode),
    groupCode,
    label: findGroup(groupCode)?.name ?? `Hesap planında olmayan ${groupCode} grubu`,
    amount,
    isSynthetic: false,
    sources,
    figure: groupFigure(amount, sources),
  };
}

/**
 * Shares code 59 and its item code with a real group of last year's result, so the two can stand
 * side by side; `isSynthetic` tells them apart. Costs appear among the sources with a negative
 * amount.
 */
function syntheticGroup(open: readonly ParsedMizanLine[], openPnl: Decimal): BalanceGroup {
  const sources = open
    .map((line) => ({ lineRef: line, amount: toMoney(creditNetOf(line)) }))
    .filter(({ amount }) => !amount.isZero());
  return {
    itemCode: groupItemCode('OZKAYNAK', RESULT_GROUP),
    groupCode: RESULT_GROUP,
    label: SYNTHETIC_LABEL,
    amount: openPnl,
    isSynthetic: true,
    sources,
    figure: groupFigure(openPnl, sources, 'tahmini', SYNTHETIC_NOTE),
  };
}

const groupFigure = (
  amount: Decimal,
  sources: readonly LineSource[],
  status: FigureStatus = 'kesin',
  note?: string,
): Figure =>
  figure(
    amount,
    sources.map((source) => mizanRef(source.lineRef, source.amount)),
    { status, unit: 'para', note },
  );

const sectionsOf = (groups: readonly BalanceGroup[]): BalanceSection[] =>
  SECTION_ORDER.map((section) => {
    // Filtering keeps the given order, so the derived group stays behind the sorted ones. A
    // section without groups is kept with a total of zero, which keeps the positions in the list
    // fixed.
    const own = groups.filter(({ groupCode }) => sectionForClass(groupCode.charAt(0)) === section);
    const total = sumOf(own, ({ amount }) => amount);
    return {
      section,
      itemCode: SECTION_ITEM_CODES[section],
      label: SECTION_LABELS[section],
      total,
      groups: own,
      figure: sectionFigure(total, own),
    };
  });

function sectionFigure(total: Decimal, groups: readonly BalanceGroup[]): Figure {
  const sources = groups.map(({ itemCode, groupCode, label, amount }) =>
    tabloRef(itemCode, `${groupCode} ${label}`, amount),
  );
  // The status and note are set only for an estimate; otherwise the options leave them out.
  const estimate = groups.some(({ isSynthetic }) => isSynthetic);
  return figure(total, sources, {
    unit: 'para',
    ...(estimate && { status: 'tahmini', note: SYNTHETIC_SECTION_NOTE }),
  });
}

const among = (sections: readonly BalanceSection[], wanted: readonly Section[]) =>
  sections.filter(({ section }) => wanted.includes(section));

const totalOf = (sections: readonly BalanceSection[], wanted: readonly Section[]): Decimal =>
  sumOf(among(sections, wanted), ({ total }) => total);

function totalFigure(sections: readonly BalanceSection[], wanted: readonly Section[]): Figure {
  const parts = among(sections, wanted);
  // The status is read from the section figures, so these have to be built first.
  return figure(
    totalOf(sections, wanted),
    parts.map(({ itemCode, label, total }) => tabloRef(itemCode, label, total)),
    { status: parts.some((part) => part.figure.status === 'tahmini') ? 'tahmini' : 'kesin', unit: 'para' },
  );
}

/** Of the lines with a balance that stand in no group. */
function leftOutWarning(lines: readonly ParsedMizanLine[]): StatementWarning[] {
  // Open result accounts and off-balance accounts are unplaced as well, but they are dealt with
  // elsewhere and would be false alarms here. A line without a code is named by its row number.
  const codes = lines
    .filter(({ accountCode }) => !/^\s*[679]/.test(accountCode))
    .map(({ accountCode, rowNo }) => accountCode.trim() || `${rowNo}. satır`);
  if (!codes.length) return [];
  return [
    {
      code: LEFT_OUT_WARNING,
      message: `Hesap kodu bilançoda bir yere karşılık gelmeyen ${formatInteger(codes.length)} satır bilanço dışında kaldı: ${listed(codes)}. Bu hesapların kodlarını tekdüzen hesap planına göre düzeltin.`,
      detail: { codes },
    },
  ];
}

/** Cash that has run below zero lowers the liquid assets, though it is a debt or an error of the books. */
export const OVERDRAFT_WARNING = 'ALACAK_BAKIYELI_NAKIT';
/** Issued cheques (103) always have a credit balance. */
const CASH_ACCOUNTS = ['100', '101', '102', '108'];

function overdraftWarning(lines: readonly ParsedMizanLine[]): StatementWarning[] {
  // Looks at single lines, so one overdrawn bank account is found even if the others keep the
  // group positive.
  const below = linesUnder(lines, CASH_ACCOUNTS).filter((line) => debitNetOf(line).isNegative());
  if (!below.length) return [];
  // The set merges a code and a name that are equal, so such an account is shown once.
  const named = below.map((line) => {
    // An account that was entered by hand may have its code for a name.
    const account = new Set([line.accountCode.trim(), line.accountName.trim()]);
    // Shown as a credit net, so the overdraft reads as a positive amount.
    return `${[...account].filter(Boolean).join(' ')} (${formatTRY(creditNetOf(line))})`;
  });
  return [
    {
      code: OVERDRAFT_WARNING,
      message: `Alacak bakiyesi veren nakit hesapları Hazır Değerler’i azaltıyor, borçlarda görünmüyor: ${listed(named)}. Banka hesabı kredili kullanılıyorsa tutar mali borçtur; kasa eksiye düşemez.`,
      detail: { codes: below.map(({ accountCode }) => accountCode.trim()) },
    },
  ];
}

function unknownGroupWarning(groups: readonly BalanceGroup[]): StatementWarning[] {
  // Each code occurs once, since `placeLines` makes one group per code.
  const codes = groups.filter(({ groupCode }) => !findGroup(groupCode)).map(({ groupCode }) => groupCode);
  if (!codes.length) return [];
  return [
    {
      code: UNKNOWN_GROUP_WARNING,
      message: `Tekdüzen hesap planında olmayan hesap grupları kendi sınıflarının toplamında gösterildi: ${listed(codes)}.`,
      detail: { codes },
    },
  ];
}

const LISTED_CODES = 10;

/**
 * Shortens the message only; `detail.codes` keeps the full list. Twelve codes show the first ten
 * and then "ve 2 kod daha".
 */
const listed = (codes: readonly string[]): string =>
  codes.length > LISTED_CODES
    ? `${codes.slice(0, LISTED_CODES).join(', ')} ve ${codes.length - LISTED_CODES} kod daha`
    : codes.join(', ');
