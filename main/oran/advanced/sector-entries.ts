/*
 * Keeps each company's sector figures as one list under a key of its own and checks what goes into
 * it. A new entry passes the field checks and the limit on active entries before writeItem stores
 * it; a later change looks the entry up in the stored list at the version the caller names.
 * Entries aren't deleted here but move between the statuses aktif and arsiv, and an archived one
 * can't be edited.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type analizGelismisSektorDurum,
  type analizGelismisSektorEkle,
  type analizGelismisSektorGuncelle,
  type SectorEntry,
  sectorEntrySchema,
} from '#shared/contracts/oran/analiz-gelismis.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import {
  SECTOR_BENCHMARK_RULES,
  SECTOR_VALUE_KEYS,
  SECTOR_VALUE_LABELS,
} from '#shared/oran/advanced/sector-entries.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import {
  assertVersion,
  type CompanyList,
  changedStamps,
  createdStamps,
  type ListReader,
  readList,
  writeItem,
} from './company-list.ts';

export const SECTOR_KEY = (companyId: string): string => `analiz.sektor-kayitlari.${companyId}`;

const ENTRIES: CompanyList<SectorEntry> = { key: SECTOR_KEY, item: sectorEntrySchema, label: 'Sektör kaydı' };

export const listStoredSectorEntries = (ctx: ListReader, companyId: string): SectorEntry[] =>
  readList(ctx, ENTRIES, companyId);

export function assertKnownMetric(code: string): void {
  if (!findRatioDefinition(code))
    throw fieldError('metricCode', 'Seçilen gösterge tanımlı değil; listeden bir oran seçin.', {
      issue: 'Listeden bir gösterge seçin.',
    });
}

export function assertDecimal(text: string, field: string, label: string): void {
  // A point is the only decimal mark and needs digits on both sides: '-3.25' passes, while '3,25',
  // '.5', '1e3' and an empty text fail.
  if (!/^-?\d+(\.\d+)?$/.test(text)) throw fieldError(field, `${label} sayı olmalıdır.`);
}

function assertSectorFields(fields: Omit<InputOf<typeof analizGelismisSektorEkle>, 'companyId'>): void {
  assertKnownMetric(fields.metricCode);
  for (const key of SECTOR_VALUE_KEYS)
    if (fields[key] !== null) assertDecimal(fields[key], key, SECTOR_VALUE_LABELS[key]);
  const { lowerQuartile, upperQuartile, source } = fields;
  // Both quartiles have passed assertDecimal by now, so D can read them. They are compared as
  // numbers: 12.5 over 9 is refused, though as text '12.5' sorts before '9'. With one of them
  // missing there is nothing to compare.
  if (lowerQuartile && upperQuartile && D(lowerQuartile).gt(upperQuartile))
    throw fieldError('lowerQuartile', 'Alt çeyrek üst çeyrekten büyük olamaz.');
  if (source.length < SECTOR_BENCHMARK_RULES.value.sourceMin)
    throw fieldError('source', 'Sektör verisinin kaynağını yazın; kaynaksız sektör verisi kabul edilmez.');
}

export function createSectorEntry(
  { companyId, ...fields }: InputOf<typeof analizGelismisSektorEkle>,
  ctx: HandlerContext,
): SectorEntry {
  requireActiveCompany(ctx, companyId);
  assertSectorFields(fields);
  const { maxEntries } = SECTOR_BENCHMARK_RULES.value;
  // Archived entries don't count. The check comes before the write, so with one active entry fewer
  // than maxEntries the new one still goes in.
  if (listStoredSectorEntries(ctx, companyId).filter(({ status }) => status === 'aktif').length >= maxEntries)
    throw new ZvError('DOGRULAMA', `Bir şirket için en çok ${maxEntries} etkin sektör kaydı olabilir.`);
  return writeItem(ctx, ENTRIES, companyId, { ...createdStamps(ctx), ...fields, status: 'aktif' });
}

const requireEntry = (ctx: HandlerContext, companyId: string, id: string, version: number): SectorEntry =>
  assertVersion(
    listStoredSectorEntries(ctx, companyId).find((entry) => entry.id === id),
    version,
    ENTRIES.label,
  );

export function updateSectorEntry(
  { companyId, id, version, ...fields }: InputOf<typeof analizGelismisSektorGuncelle>,
  ctx: HandlerContext,
): SectorEntry {
  assertSectorFields(fields);
  const entry = requireEntry(ctx, companyId, id, version);
  if (entry.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki sektör kaydı düzenlenemez; önce arşivden çıkarın.');
  // The id and version were taken out of fields and serve only the lookup. The stamps come last so
  // that they replace the old ones in entry.
  return writeItem(ctx, ENTRIES, companyId, { ...entry, ...fields, ...changedStamps(ctx, entry) });
}

export function setSectorStatus(
  { companyId, id, version, status, reason }: InputOf<typeof analizGelismisSektorDurum>,
  ctx: HandlerContext,
): SectorEntry {
  const entry = requireEntry(ctx, companyId, id, version);
  if (entry.status === status) throw new ZvError('DOGRULAMA', 'Sektör kaydı zaten bu durumda.');
  // Only the move into the archive asks for this right; taking an entry back out doesn't.
  if (status === 'arsiv' && !ctx.hasPermission('delete'))
    throw new ZvError('YETKI_YOK', "Sektör kaydını arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
      permission: 'delete',
    });
  return writeItem(ctx, ENTRIES, companyId, { ...entry, status, ...changedStamps(ctx, entry) }, reason);
}
