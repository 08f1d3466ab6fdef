/*
 * Lays the stored balance sheet lines of one or two periods out in the published form, split into
 * an asset side and a liabilities side. Both inputs are indexed by item code once, and the pair of
 * indexes is passed down from section to group, where the accounts are listed. Row keys grow on
 * the way, as in AKTIF.I, AKTIF.I.A and AKTIF.I.A.100, while lookups go by item codes such as
 * AKTIF.DONEN.10. Amounts of sections, groups and totals are read from the stored lines and not
 * summed here.
 */
import { compareText } from '../../../text/folding.ts';
import { isDeduction } from '../chart/normal-side.ts';
import { SECTION_ITEM_CODES } from '../chart/sections.ts';
import { TOTAL_ITEM_CODES } from '../item-codes.ts';
import { mergeFigures } from '../lines/account-slices.ts';
import {
  type BalanceTemplateGroup,
  type BalanceTemplateSection,
  SYNTHETIC_PNL_ROW_LABEL,
  TEKDUZEN_BALANCE_TEMPLATE,
  TEKDUZEN_TOTAL_LABELS,
} from '../templates/balance.ts';
import { accountRows } from './account-rows.ts';
import { SYNTHETIC_NOTE } from './reasons.ts';
import {
  type FormalTableRow,
  indexLines,
  type LineIndex,
  lineFigure,
  presentMain,
  row,
  type StoredLines,
} from './row.ts';

export interface FormalBalanceSheet {
  title: string;
  basis: string;
  aktif: FormalTableRow[];
  pasif: FormalTableRow[];
  notes: string[];
}

interface Periods {
  current: LineIndex;
  /** Empty without a comparison. */
  previous: LineIndex;
}

/** The detailed balance sheet: sections, lettered groups and the accounts under them. */
export function buildTekduzenBalanceSheet(
  current: StoredLines,
  previous: StoredLines | null = null,
): FormalBalanceSheet {
  const periods: Periods = { current: indexLines(current), previous: indexLines(previous) };
  const { value: template, basis } = TEKDUZEN_BALANCE_TEMPLATE;
  // The 'en' locale is fixed because Turkish casing would turn the i of aktif into a dotted
  // capital and change the row keys. The total row comes last on its side.
  const sideRows = (side: BalanceTemplateSection['side'], itemCode: string) => [
    ...template
      .filter((section) => section.side === side)
      .flatMap((section) => sectionRows(section, periods)),
    row({
      key: `${side.toLocaleUpperCase('en')}.TOPLAM`,
      code: '',
      label: TEKDUZEN_TOTAL_LABELS[side],
      kind: 'toplam',
      depth: 0,
      bridge: itemCode,
      ...mainValues(itemCode, periods),
    }),
  ];
  return {
    title: 'Ayrıntılı Bilanço',
    basis,
    aktif: sideRows('aktif', TOTAL_ITEM_CODES.assets),
    pasif: sideRows('pasif', TOTAL_ITEM_CODES.liabilitiesEquity),
    notes: current.some(({ isSynthetic }) => isSynthetic) ? [SYNTHETIC_NOTE] : [],
  };
}

const mainValues = (
  itemCode: string,
  { current, previous }: Periods,
): Pick<FormalTableRow, 'current' | 'previous'> => ({
  current: presentMain(lineFigure(current, itemCode)),
  previous: presentMain(lineFigure(previous, itemCode)),
});

function sectionRows(section: BalanceTemplateSection, periods: Periods): FormalTableRow[] {
  const itemCode = SECTION_ITEM_CODES[section.section];
  const key = `${section.side.toLocaleUpperCase('en')}.${section.roman}`;
  // Groups outside the template follow the lettered ones. They have no letter, so their group code
  // ends the key: AKTIF.I.14 beside AKTIF.I.A.
  const groups = [...section.groups, ...extraGroups(section, periods)];
  return [
    row({
      key,
      code: section.roman,
      label: section.label,
      kind: 'bolum',
      depth: 0,
      bridge: itemCode,
      ...mainValues(itemCode, periods),
    }),
    ...groups.flatMap((group) =>
      groupRows(
        group,
        `${key}.${group.letter || group.groupCode}`,
        `${itemCode}.${group.groupCode}`,
        periods,
      ),
    ),
  ];
}

/** Groups that a statement has and the published form lacks. */
function extraGroups({ section, groups }: BalanceTemplateSection, periods: Periods): BalanceTemplateGroup[] {
  const prefix = `${SECTION_ITEM_CODES[section]}.`;
  const known = new Set(groups.map(({ groupCode }) => groupCode));
  const labels = new Map<string, string>();
  // The current period is walked first and a group code already in labels is skipped, so its label
  // wins over the previous period's.
  for (const [itemCode, lines] of [...periods.current, ...periods.previous]) {
    // With the prefix AKTIF.DONEN. the item code AKTIF.DONEN.14 gives 14. For codes of other
    // sections the slice has no meaning, and the next check drops them.
    const groupCode = itemCode.slice(prefix.length);
    if (!itemCode.startsWith(prefix) || known.has(groupCode) || labels.has(groupCode)) continue;
    // An empty label falls back, too, so group 14 would read Diğer (14 grubu).
    labels.set(groupCode, lines[0]?.label || `Diğer (${groupCode} grubu)`);
  }
  return [...labels]
    .map(([groupCode, label]) => ({ letter: '', groupCode, label }))
    .sort((a, b) => compareText(a.groupCode, b.groupCode));
}

function groupRows(
  group: BalanceTemplateGroup,
  key: string,
  itemCode: string,
  periods: Periods,
): FormalTableRow[] {
  const current = periods.current.get(itemCode) ?? [];
  const previous = periods.previous.get(itemCode) ?? [];
  // Splits the group's lines in two: entered ones go to the account rows, the rest to the derived
  // row. With no current lines, every returns true and the group row has no note, even if the
  // previous period has derived ones.
  const entered = ({ isSynthetic }: StoredLines[number]) => !isSynthetic;
  return [
    row({
      key,
      code: group.letter,
      label: group.label,
      kind: 'grup',
      depth: 1,
      deduction: isDeduction(group.label),
      bridge: itemCode,
      note: current.every(entered) ? null : SYNTHETIC_NOTE,
      ...mainValues(itemCode, periods),
    }),
    ...accountRows({
      parentKey: key,
      depth: 2,
      current: current.filter(entered),
      previous: previous.filter(entered),
    }),
    ...syntheticRow(key, itemCode, current, previous),
  ];
}

/** The period result that was derived from open accounts, apart from the accounts that were booked. */
function syntheticRow(
  parentKey: string,
  itemCode: string,
  current: StoredLines,
  previous: StoredLines,
): FormalTableRow[] {
  const derived = (lines: StoredLines) =>
    mergeFigures(lines.filter(({ isSynthetic }) => isSynthetic).map(({ figure }) => figure)) ?? null;
  const now = derived(current);
  const before = derived(previous);
  // One period with a derived result is enough for the row; the other side then stays null. With
  // 100 booked on 590 and 40 derived, the group shows 140 and this row 40.
  if (!now && !before) return [];
  return [
    row({
      key: `${parentKey}.TAHMINI`,
      code: '',
      label: SYNTHETIC_PNL_ROW_LABEL,
      kind: 'hesap',
      depth: 2,
      bridge: itemCode,
      parentKey,
      current: now,
      previous: before,
      note: SYNTHETIC_NOTE,
    }),
  ];
}
