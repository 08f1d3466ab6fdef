// Management balance sheets, and the intercompany balances that are offset in them.
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  ManagementConsolidated,
  SheetDetail,
  sirketlerArasiListe,
  yonetimBilancosuKaydet,
} from '#shared/contracts/kapanis/grup.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { accountKeyOf, endedByNext, matchIntercompany } from '#shared/kapanis/grup/intercompany.ts';
import {
  getLayout,
  layoutName,
  SECTION_PLACES,
  type SectionKey,
  sectionKeyOf,
} from '#shared/kapanis/grup/layouts.ts';
import {
  consolidateManagementSheets,
  latestSheet,
  managementBsView,
} from '#shared/kapanis/grup/management-sheets.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { identityKey } from '#shared/text/folding.ts';
import { figuresToCappedDto, figuresToDto } from '#shared/wire/figure-dto.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { intercompanyEntries, managementBalanceSheets, managementBsItems } from '../../db/schema/index.ts';
import {
  type IntercompanyEntryRow,
  listIntercompanyEntries,
  withValueOfDay,
} from '../../db/stores/kapanis/intercompany-entries.ts';
import {
  listManagementItems,
  listManagementSheets,
  type ManagementSheetRow,
} from '../../db/stores/kapanis/management-sheets.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import {
  type GroupRecord,
  type Reader,
  requireCompanies,
  requireRecord,
  saveGroupRecord,
  seesAll,
} from './records.ts';

export const ENTRY: GroupRecord<typeof intercompanyEntries> = {
  table: intercompanyEntries,
  noun: 'Şirketler arası hesap kaydı',
  // Both sides count as parties, so a user who may see just one of the two companies doesn't get
  // the entry from visibleEntries.
  parties: ({ creditorCompanyId, debtorCompanyId }) => [creditorCompanyId, debtorCompanyId],
};
export const SHEET: GroupRecord<typeof managementBalanceSheets> = {
  table: managementBalanceSheets,
  noun: 'Yönetim bilançosu',
  parties: ({ companyId }) => [companyId],
};

/**
 * The id is null for an entry that isn't saved yet; it then equals no stored id, and
 * refuseTwinEntry compares it with each active entry found.
 */
type EntryIdentity = Pick<
  IntercompanyEntryRow,
  'creditorCompanyId' | 'debtorCompanyId' | 'entryDate' | 'currency' | 'amountMinor' | 'reference'
> & { id: string | null };

/** Both companies' accountants may enter the debt: it would be taken off twice. */
export function refuseTwinEntry(ctx: Reader, entry: EntryIdentity): void {
  requireCompanies(ctx, [entry.creditorCompanyId, entry.debtorCompanyId]);
  const keyOf = (one: EntryIdentity) =>
    identityKey(accountKeyOf(one), one.entryDate, String(one.amountMinor));
  // Only active entries count, so a closed or archived one with the same data doesn't block a new
  // one. Leaving out the entry's own id lets a saved entry be saved again without being its own
  // twin.
  const twin = listIntercompanyEntries(ctx.db, {
    companyIds: [entry.creditorCompanyId],
    statuses: ['aktif'],
  }).some((other) => other.id !== entry.id && keyOf(other) === keyOf(entry));
  if (twin)
    throw fieldError(
      'reference',
      'Bu borç aynı tarih, tutar ve referansla zaten kayıtlı. Ayrı bir işlemse referansını yazın.',
    );
}

type Listed = InputOf<typeof sirketlerArasiListe>;

/**
 * The query narrows by company ids, but an entry found through one company has a second party, so
 * the access check has to follow for both. Closed entries are listed in either case; the switch
 * adds the archived ones.
 */
const visibleEntries = (ctx: Reader, companyIds: readonly string[] | undefined, includeArchived: boolean) =>
  listIntercompanyEntries(ctx.db, {
    companyIds,
    statuses: includeArchived ? ['aktif', 'kapali', 'arsiv'] : ['aktif', 'kapali'],
  }).filter((entry) => seesAll(ctx, ENTRY.parties(entry)));

export const intercompanyList = (ctx: Reader, { companyId, includeArchived }: Listed) =>
  visibleEntries(ctx, companyIdsInReach(ctx, companyId), includeArchived);

/**
 * Gathers what the match and the consolidation both need, so that they work from the same day,
 * companies and entries. A company with a reason for absence leaves the list of companies, but
 * sheets and entries aren't narrowed by that.
 */
function groupOf(ctx: Reader, ids: readonly string[]) {
  const sheets = listManagementSheets(ctx.db, { companyIds: ids, statuses: ['aktif'] });
  // The latest date among the group's active sheets, or undefined if there are none. Sorting as
  // text works because the dates are written year first.
  const day = sheets
    .map(({ sheetDate }) => sheetDate)
    .sort()
    .at(-1);
  /** Why a company has no balances on the group's day. */
  const absenceOf = (companyId: string) => {
    const { beganOn, endedOn } = companyYears(ctx.db, companyId);
    // For the day 2025-12-31, a company that ended on 2025-06-30 is left out, and one that ended
    // on the day itself stays. A null end or start is no reason for absence, and without a day
    // nobody is absent.
    if (day && endedOn !== null && endedOn < day) return 'bilanço gününden önce sona erdi; gruba katılmadı.';
    return day && beganOn !== null && beganOn > day
      ? 'bilanço gününden sonra kuruldu; gruba katılmadı.'
      : null;
  };
  // Archived entries are taken in whatever the user's list shows, so a caller that displays
  // outcomes has to list archived entries as well.
  const entries = endedByNext(visibleEntries(ctx, ids, true));
  const judged = requireCompanies(ctx, ids).map((company) => ({ company, absence: absenceOf(company.id) }));
  return {
    companies: judged.flatMap(({ company, absence }) => (absence ? [] : company)),
    absences: judged.flatMap(({ company, absence }) => (absence ? `${company.name}: ${absence}` : [])),
    sheets,
    entries: day ? withValueOfDay(ctx.db, entries, day) : entries,
  };
}

export function intercompanyMatch(ctx: Reader, companyIds: readonly string[]) {
  const { companies, sheets, entries } = groupOf(ctx, companyIds);
  // A null date marks a company that takes part but has no active sheet; the report prints a text
  // for it. Absent companies don't appear here at all.
  const sheetDates = companies.map(({ id, name }) => ({
    companyId: id,
    name,
    sheetDate: latestSheet(sheets, id)?.sheetDate ?? null,
  }));
  return {
    ...figuresToDto(
      matchIntercompany(
        entries,
        new Map(sheetDates.map(({ companyId, sheetDate }) => [companyId, sheetDate])),
      ),
    ),
    sheetDates,
  };
}

export function managementConsolidated(ctx: Reader, companyIds: readonly string[]): ManagementConsolidated {
  // Absences are split off because they are texts for the reader and no input of the
  // consolidation; they return at the end, ahead of the view's own warnings.
  const { absences, ...group } = groupOf(ctx, companyIds);
  const view = consolidateManagementSheets({
    ...group,
    items: listManagementItems(
      ctx.db,
      group.sheets.map(({ id }) => id),
    ),
  });
  return figuresToCappedDto({ ...view, warnings: [...absences, ...view.warnings] });
}

/**
 * Items are queried only if the caller passes none, which suits a single sheet. The computed view
 * is spread last, so its fields win over stored ones of the same name.
 */
export const sheetDetail = (
  { db }: Reader,
  sheet: ManagementSheetRow,
  items = listManagementItems(db, [sheet.id]),
): SheetDetail => ({
  ...sheet,
  layoutName: layoutName(sheet.layoutCode),
  ...figuresToDto(managementBsView(sheet, items)),
});

export function managementSheetList(ctx: Reader, { companyId, includeArchived }: Listed): SheetDetail[] {
  const sheets = listManagementSheets(ctx.db, {
    companyIds: companyIdsInReach(ctx, companyId),
    statuses: includeArchived ? ['aktif', 'arsiv'] : ['aktif'],
  });
  const items = Map.groupBy(
    listManagementItems(
      ctx.db,
      sheets.map(({ id }) => id),
    ),
    ({ sheetId }) => sheetId,
  );
  // The empty list matters: undefined would set off the default parameter and run one more query
  // for each sheet without items.
  return sheets.map((sheet) => sheetDetail(ctx, sheet, items.get(sheet.id) ?? []));
}

/** A fixed layout decides what its items are called and where they stand. */
function checkedItems({ layoutCode, items }: InputOf<typeof yonetimBilancosuKaydet>) {
  // Codes have to be unique because saveSheet pairs items with stored rows by code. The second of
  // two equal codes would find its row already taken and be saved as another item.
  const twins = [...Map.groupBy(items, ({ code }) => code).values()].find((same) => same.length > 1);
  if (twins)
    throw fieldError(
      'items',
      `${twins.map(({ label }) => `“${label}”`).join(' ve ')} aynı kalem sayılıyor; birinin adını değiştirin.`,
    );
  const layout = getLayout(layoutCode);
  return items.map((item) => {
    // Without a fixed layout the item defines itself. With one, label and section come from the
    // layout whatever was sent, and an unknown code is refused.
    const definition = layout ? layout.find(({ code }) => code === item.code) : item;
    if (!definition)
      throw fieldError(
        'items',
        `“${item.label}” kalemi ${layoutName(layoutCode)} içinde tanımlı değil; özel düzeni seçin.`,
      );
    return {
      itemCode: item.code,
      label: definition.label,
      ...SECTION_PLACES[sectionKeyOf(definition)],
      amountMinor: item.amountMinor,
    };
  });
}

/**
 * Company and items are checked before the first write, so input refused by these checks changes
 * nothing. The sheet is saved ahead of its items because they need its id.
 */
export function saveSheet(input: InputOf<typeof yonetimBilancosuKaydet>, ctx: HandlerContext): SheetDetail {
  const { items: _, ...head } = input;
  if (head.id && requireRecord(ctx, SHEET, head.id).companyId !== head.companyId)
    throw fieldError('companyId', 'Bilançonun şirketi değiştirilemez.');
  const items = checkedItems(input);
  // Null means that nothing was entered in the section, which is kept apart from zero: amounts of
  // null and 5000 give 5000, a lone 0 gives 0, a lone null gives null.
  const total = (key: SectionKey) => {
    const entered = items.filter((item) => sectionKeyOf(item) === key && item.amountMinor !== null);
    return entered.length ? Number(sumMinor(entered.map(({ amountMinor }) => amountMinor))) : null;
  };
  const sheet = saveGroupRecord(ctx, SHEET, {
    ...head,
    totalCurrentAssetsMinor: total('currentAssets'),
    totalShortLiabMinor: total('shortLiabilities'),
    totalLongLiabMinor: total('longLiabilities'),
  });

  // Pairing by code carries a stored item's id and version on. If A, B and C are stored and A, C
  // and D come in, A and C are updated, D is added, and B stays in the map.
  const before = new Map(listManagementItems(ctx.db, [sheet.id]).map((item) => [item.itemCode, item]));
  for (const item of items) {
    const { id, version } = before.get(item.itemCode) ?? {};
    saveWithHistory(managementBsItems, { ...item, sheetId: sheet.id, id, version }, ctx.repo);
    before.delete(item.itemCode);
  }
  // What is left in the map was stored but not sent. It gets the status 'iptal' with a reason, so
  // the row itself remains.
  for (const { id, version } of before.values())
    saveWithHistory(
      managementBsItems,
      { id, version, status: 'iptal' },
      ctx.repo,
      'Kalem bilançodan çıkarıldı',
    );
  // No items are passed, so they are read again after the writes.
  return sheetDetail(ctx, sheet);
}
