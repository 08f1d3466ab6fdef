/*
 * Turns stored balance sheet items into figures, then sets the companies of a group side by side.
 * A sheet's items become views with an amount or a gap, the views add up to section totals, and
 * the companies' totals add up to those of the group. Counts of entered and expected items travel
 * along with the sums and decide at the end whether debts between the companies may be netted out.
 */
import { combineSum } from '../../money/combine.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatDate } from '../../text/dates.ts';
import { type IntercompanyEntry, matchIntercompany, netOfElimination } from './intercompany.ts';
import {
  CUSTOM_LAYOUT_CODE,
  getLayout,
  type ItemDefinition,
  itemOrder,
  layoutName,
  SECTION_KEYS,
  SECTION_LABELS,
  type SectionKey,
  sectionKeyOf,
} from './layouts.ts';

export interface Sheet {
  id: string;
  companyId: string;
  sheetDate: string;
  layoutCode: string;
  version: number;
}

/**
 * A null amount means that nobody entered the item; 0 is an entered amount and counts as such.
 */
export interface StoredItem extends Omit<ItemDefinition, 'code'> {
  sheetId: string;
  itemCode: string;
  amountMinor: number | null;
}

/**
 * The total is complete when `entered` equals `expected`. Both count items, not companies.
 */
interface Section {
  figure: Figure;
  entered: number;
  expected: number;
}

const bySection = <Value>(make: (key: SectionKey) => Value): Record<SectionKey, Value> => ({
  currentAssets: make('currentAssets'),
  shortLiabilities: make('shortLiabilities'),
  longLiabilities: make('longLiabilities'),
});

/** An item that isn't entered makes its total partial. */
function sumSection(parts: readonly Section[], label: string): Section {
  // A part that expects no items, such as the long-term section of a custom sheet without any, has
  // a missing figure of its own. Left in, it would make the group's total look partial though
  // nothing is lacking.
  const counted = parts.filter(({ expected }) => expected > 0);
  const sum = (key: 'entered' | 'expected') => parts.reduce((all, part) => all + part[key], 0);
  return {
    figure: counted.length
      ? combineSum(
          counted.map((part) => part.figure),
          'para',
          label,
        )
      : missing(`${label} hesaplanamadı: beklenen kalem yok; bilgi bekleniyor.`, [], [label], 'para'),
    entered: sum('entered'),
    expected: sum('expected'),
  };
}

/**
 * The code is joined to the sheet's id because the same code occurs in many sheets. A missing
 * amount keeps its source, so that the gap can still be traced to its item.
 */
function itemView({ id, sheetDate: date }: Sheet, definition: ItemDefinition, amountMinor: number | null) {
  const { code, label } = definition;
  const source = src('kayit', `${id}:${code}`, label, { table: 'management_bs_items', date });
  const amount =
    amountMinor === null
      ? missing(
          `${label} girilmemiş; bilgi bekleniyor.`,
          [{ ...source, label: `${label} · girilmemiş` }],
          [label],
          'para',
        )
      : figure(fromMinor(amountMinor), [{ ...source, amount: fromMinor(amountMinor) }], { unit: 'para' });
  return { ...definition, amount, amountMinor, entered: amountMinor !== null };
}
type ItemView = ReturnType<typeof itemView>;

const sectionOf = (items: readonly ItemView[], label: string) =>
  sumSection(
    items.map(({ amount, entered }) => ({ figure: amount, entered: Number(entered), expected: 1 })),
    label,
  );

/**
 * Custom codes tie in itemOrder, so the code itself settles their order and the result doesn't
 * depend on how the rows were stored.
 */
const inOrder = <Item extends ItemDefinition>(items: readonly Item[]) =>
  items.toSorted(
    (a, b) =>
      SECTION_KEYS.indexOf(sectionKeyOf(a)) - SECTION_KEYS.indexOf(sectionKeyOf(b)) ||
      itemOrder(a.code) - itemOrder(b.code) ||
      (a.code < b.code ? -1 : 1),
  );

/**
 * In a known layout the definitions come from the layout and the stored items give only their
 * amounts; their own label, side and term are not used. Otherwise the stored items are the
 * definitions.
 */
export function managementBsView(sheet: Sheet, allItems: readonly StoredItem[]) {
  const { layoutCode } = sheet;
  const stored = allItems
    .filter(({ sheetId }) => sheetId === sheet.id)
    .map(({ itemCode: code, label, side, term, amountMinor }) => ({
      code,
      label: label || code,
      side,
      term,
      amountMinor,
    }));
  const layout = getLayout(layoutCode);
  // Starting from the definitions makes gaps visible: a firma_1 sheet with only kasa stored gives
  // 11 items, and its current assets have 1 entered of 5 expected.
  const items = inOrder(
    (layout ?? stored).map((definition) =>
      itemView(sheet, definition, stored.find(({ code }) => code === definition.code)?.amountMinor ?? null),
    ),
  );
  // Items outside the layout can turn up only where there is one, since otherwise the stored items
  // are the list itself. A negative amount is reported but stays in the totals.
  const issues = [
    ...(layout || layoutCode === CUSTOM_LAYOUT_CODE
      ? []
      : [`“${layoutCode}” şablonu tanınmıyor; toplamlar yalnız kayıttaki kalemlerden hesaplandı.`]),
    ...stored
      .filter(({ code }) => !items.some((item) => item.code === code))
      .map(
        ({ label }) =>
          `“${label}” kalemi ${layoutName(layoutCode)} içinde tanımlı değil; toplamlara katılmadı.`,
      ),
    ...stored
      .filter(({ amountMinor }) => (amountMinor ?? 0) < 0)
      .map(({ label }) => `“${label}” tutarı negatif olamaz.`),
  ];
  return {
    items,
    issues,
    totals: bySection((key) =>
      sectionOf(
        items.filter((item) => sectionKeyOf(item) === key),
        SECTION_LABELS[key],
      ),
    ),
  };
}

/**
 * The later date wins, then the higher version, then the greater id, so the choice doesn't depend
 * on the order of the input. Sorting in place touches only the filtered copy.
 */
export const latestSheet = <Row extends Sheet>(sheets: readonly Row[], companyId: string): Row | undefined =>
  sheets
    .filter((sheet) => sheet.companyId === companyId)
    .sort(
      (a, b) => b.sheetDate.localeCompare(a.sheetDate) || b.version - a.version || (a.id < b.id ? 1 : -1),
    )[0];

interface Group {
  companies: readonly { id: string; name: string }[];
  /** The active ones. */
  sheets: readonly Sheet[];
  items: readonly StoredItem[];
  entries: readonly IntercompanyEntry[];
}

/** Each company's latest sheet side by side. One without a sheet is expected to have the standard items. */
export function consolidateManagementSheets({ companies, sheets, items, entries }: Group) {
  // The section is part of the key: custom sheets may put the same code in different sections, and
  // those amounts must not meet in one row.
  const keyOf = (item: ItemDefinition) => `${sectionKeyOf(item)} ${item.code}`;
  const sheetsOf = Map.groupBy(sheets, ({ companyId }) => companyId);
  const itemsOf = Map.groupBy(items, ({ sheetId }) => sheetId);
  const members = companies.map(({ id: companyId, name }) => {
    const sheet = latestSheet(sheetsOf.get(companyId) ?? [], companyId);
    const view = managementBsView(
      sheet ?? { id: companyId, companyId, sheetDate: '', layoutCode: 'firma_1', version: 0 },
      (sheet && itemsOf.get(sheet.id)) ?? [],
    );
    const byKey = new Map(view.items.map((item) => [keyOf(item), item]));
    return { companyId, name, sheetDate: sheet?.sheetDate ?? null, byKey, ...view };
  });
  // Of items with the same key the last company's remains, so its label names the row.
  const rows = inOrder([
    ...new Map(members.flatMap((member) => member.items).map((item) => [keyOf(item), item])).values(),
  ]).map((item) => {
    const key = keyOf(item);
    // A company whose layout lacks the item has null here and is left out of the row's total. One
    // that has it but didn't enter it counts as expected and makes the total partial.
    const own = members.map(({ byKey }) => byKey.get(key));
    return {
      key,
      section: sectionKeyOf(item),
      label: item.label,
      values: own.map((one) => one?.amount ?? null),
      total: sectionOf(
        own.filter((one) => one !== undefined),
        item.label,
      ),
    };
  });
  const totals = bySection((key) => ({
    perCompany: members.map((member) => member.totals[key]),
    total: sumSection(
      members.map((member) => member.totals[key]),
      SECTION_LABELS[key],
    ),
  }));

  // Null stays in the set, so that a company without a sheet rules out netting below.
  const dates = new Set(members.map(({ sheetDate }) => sheetDate));
  const { matched, unmatched, elimination } = matchIntercompany(
    entries,
    new Map(members.map(({ companyId, sheetDate }) => [companyId, sheetDate])),
  );
  const [assets, liabilities] = [totals.currentAssets.total, totals.shortLiabilities.total];
  // Long-term liabilities aren't asked for, because the elimination touches only current assets
  // and short-term liabilities. A group without companies has no date and isn't comparable either.
  const comparable =
    dates.size === 1 &&
    !dates.has(null) &&
    [assets, liabilities].every(({ entered, expected }) => entered === expected);
  // One known date beside a company without a sheet gives no warning about dates; that company has
  // its own.
  const known = [...dates].filter((date) => date !== null).sort();
  return {
    companies: members.map(({ companyId, name, sheetDate }) => ({ companyId, name, sheetDate })),
    rows,
    totals,
    warnings: [
      ...members.flatMap(({ name, sheetDate, issues }) =>
        (sheetDate ? issues : ['yönetim bilançosu yok; toplamlar kısmidir.']).map(
          (text) => `${name}: ${text}`,
        ),
      ),
      ...(known.length > 1
        ? [`Bilanço tarihleri farklı (${known.map(formatDate).join(', ')}); toplamlar aynı günü göstermez.`]
        : []),
    ],
    intercompany: {
      elimination,
      matchedCount: matched.length,
      unmatched,
      ...netOfElimination(assets.figure, liabilities.figure, elimination, comparable),
    },
  };
}
