/*
 * Connects the sector data operations to the router: listing, upload, withdrawal, a NACE
 * suggestion and the comparison for a run. An upload has two stages. chooseFile asks for the path,
 * checks the size and has the content parsed; storeFile receives that result and passes it to
 * importSectorFile. A cancelled dialog travels between them as null and ends as the status
 * 'iptal', with nothing written.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  sektorKiyas,
  sektorVeriPasifeAl,
  sektorVeriSetleri,
  sektorVeriYukle,
} from '#shared/contracts/oran/sektor-kiyas.ts';
import { sektorBeyannameNaceOnerisi } from '#shared/contracts/sirket/nace.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { SectorFile } from '#shared/oran/sektor/data-file.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { requireRun } from '../../analiz/context/records.ts';
import { findById } from '../../db/history/save.ts';
import { sectorDatasets } from '../../db/schema/index.ts';
import { listSectorDatasets } from '../../db/stores/oran/sector-datasets.ts';
import { userNames } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { buildSektorKiyas } from './comparison-view.ts';
import { datasetDto } from './datasets.ts';
import { beyannameNaceSuggestion } from './declared-nace.ts';
import { importSectorFile, passivateDataset } from './import.ts';

export function registerSektorService(router: Router, deps: ServiceDeps): void {
  router.handle(sektorVeriSetleri, listDatasets);
  router.handle(sektorBeyannameNaceOnerisi, ({ runId }, ctx) => beyannameNaceSuggestion(ctx, runId));
  // The waiting for dialog, disk and parser belongs to the prepare step. storeFile and the import
  // behind it are synchronous, so no await comes between their database writes.
  router.handle(sektorVeriYukle, storeFile, { prepare: () => chooseFile(deps) });
  router.handle(sektorVeriPasifeAl, passivate);
  router.handle(sektorKiyas, ({ runId }, ctx) => buildSektorKiyas(ctx, requireRun(ctx, runId)));
}

function listDatasets(filter: InputOf<typeof sektorVeriSetleri>, { db }: HandlerContext) {
  // The names are read once and shared by all rows instead of being looked up for each.
  const names = userNames(db);
  return listSectorDatasets(db, filter).map((row) => datasetDto(row, names));
}

interface ChosenFile {
  file: SectorFile;
  fileName: string;
}

/** Ten years of every sector in every scale take about half of it. */
const LARGEST_FILE_BYTES = 32 * 1024 * 1024;

async function chooseFile(deps: ServiceDeps): Promise<ChosenFile | null> {
  const path = await deps.pickFile({
    title: 'Sektör verisi dosyasını seçin',
    filters: [{ name: 'Sektör verisi', extensions: ['json'] }],
  });
  if (!path) return null;
  // The size is asked before the read, so an oversized file is refused without being loaded into
  // memory. A file of exactly 33,554,432 bytes still passes.
  const { size } = await stat(path);
  if (size > LARGEST_FILE_BYTES)
    throw new ZvError(
      'DOGRULAMA',
      `Seçilen dosya ${formatFileSize(size)}; sektör verisi dosyası en çok ${formatFileSize(LARGEST_FILE_BYTES)} olabilir.`,
    );
  const bytes = await readFile(path);
  const file = await new ParseWorkerClient(deps.logger).run('sektorVerisi', { bytes });
  // Only the base name goes on, because importSectorFile writes it into the history reasons; the
  // folder stays out of them.
  return { file, fileName: basename(path) };
}

function storeFile(_input: unknown, ctx: HandlerContext, chosen: ChosenFile | null) {
  if (!chosen) return { status: 'iptal' } as const;
  const { file, fileName } = chosen;
  return { status: 'ok', fileName, ...importSectorFile(ctx, file, fileName) } as const;
}

function passivate({ id, version, reason }: InputOf<typeof sektorVeriPasifeAl>, ctx: HandlerContext) {
  const set = findById(ctx, sectorDatasets, id);
  if (!set) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Sektör veri seti'));
  // This check has to come first, as passivateDataset records 'aktif' as the former status without
  // looking.
  if (set.status === 'pasif') throw new ZvError('DOGRULAMA', 'Bu sektör veri seti zaten pasif.');
  // The version is the one the caller sent, not that of the row just read, so the save works with
  // the state the caller saw.
  passivateDataset(ctx, { id, version }, reason);
  return { ok: true } as const;
}
