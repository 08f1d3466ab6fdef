/*
 * Turns the sets of a parsed sector file into rows of sector_datasets and retires the rows they
 * replace. importSectorFile looks up the stored row with the same sector, year and scale; an
 * unchanged set is skipped, a changed one first passivates the old row and then saves the new one.
 * Both writes keep a history reason and an audit record. passivateDataset also serves the manual
 * withdrawal in service.ts.
 */
import type { SectorFile, SectorFileSet } from '#shared/oran/sektor/data-file.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { sectorDatasets } from '../../db/schema/index.ts';
import { listSectorDatasets, type SectorDatasetRow } from '../../db/stores/oran/sector-datasets.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';

const TABLE = 'sector_datasets';

/**
 * With satisfies, the row is checked against the table but keeps its inferred type, so the
 * importer can read fields such as metricsJson without optional checks.
 */
const rowFromSet = (set: SectorFileSet, source: SectorFile['kaynak']) =>
  ({
    naceCode: set.nace,
    naceLevel: set.duzey,
    naceName: set.ad,
    dataYear: set.yil,
    scale: set.olcek,
    firmCount: set.firmaSayisi,
    metricsJson: canonicalJson(set.oranlar),
    sourceName: source.ad,
    sourceFile: source.dosyaAdi,
    sourceSha256: source.dosyaSha256,
    sourcePublishedAt: source.yayinTarihi,
    sourceAccessedAt: source.erisimTarihi,
    loadedFrom: 'dosya',
    status: 'aktif',
  }) satisfies NewRecord<typeof sectorDatasets>;

/** Stores the sets of a file; each takes the place of the one with its sector, year and scale. */
export function importSectorFile(ctx: HandlerContext, { kaynak, setler }: SectorFile, fileName: string) {
  const counts = { added: 0, replaced: 0, skipped: 0 };
  const keyOf = ({ naceCode, dataYear, scale }: Pick<SectorDatasetRow, 'naceCode' | 'dataYear' | 'scale'>) =>
    `${naceCode}|${dataYear}|${scale}`;
  const stored = new Map(listSectorDatasets(ctx.db).map((row) => [keyOf(row), row]));
  for (const set of setler) {
    const row = rowFromSet(set, kaynak);
    const { naceCode, dataYear, scale, sourceFile, sourceSha256, metricsJson } = row;
    const existing = stored.get(keyOf(row));
    // Figures and file hash must both match. The same ratios from a file with another hash still
    // replace the row, so its source fields follow the newer file. Without a stored row the left
    // side is undefined and the set is added.
    if (existing?.metricsJson === metricsJson && existing.sourceSha256 === sourceSha256) {
      counts.skipped++;
      continue;
    }
    // The old row is retired before the save below, so the two are not active side by side even
    // between the writes.
    if (existing) passivateDataset(ctx, existing, `Yeni sektör veri seti yüklendi (${fileName})`);
    counts[existing ? 'replaced' : 'added']++;
    const { id } = saveWithHistory(sectorDatasets, row, ctx.repo, `Sektör veri seti yüklendi (${fileName})`);
    auditRecord(ctx, { table: TABLE, id, after: { naceCode, dataYear, scale, sourceFile, sourceSha256 } });
  }
  return counts;
}

/**
 * The audit entry states 'aktif' as the former status without reading it, so callers must pass a
 * row that is still active.
 */
export function passivateDataset(
  ctx: HandlerContext,
  { id, version }: Pick<SectorDatasetRow, 'id' | 'version'>,
  reason: string,
): void {
  saveWithHistory(sectorDatasets, { id, version, status: 'pasif' }, ctx.repo, reason, { action: 'status' });
  auditRecord(ctx, { table: TABLE, id, before: { status: 'aktif' }, after: { status: 'pasif' }, reason });
}
