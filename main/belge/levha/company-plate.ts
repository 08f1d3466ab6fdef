// One plate, picked for one company.
import { stat } from 'node:fs/promises';
import { evaluateLevha, FAALIYET_BELGE_TURU_ETIKETLERI } from '#shared/belge/levha/sirket-onerisi.ts';
import type { sektorLevhaOku } from '#shared/contracts/belge/levha-oturum.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { FileStore } from '../../files/file-store.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireCompany, toCompany } from '../../sirket/companies/company.ts';
import {
  type HazirLevha,
  LEVHA_ALLOWED_KINDS,
  LEVHA_MAX_BYTES,
  LEVHA_UZANTILARI,
  type LevhaOkuyucu,
  prepareLevhaFile,
} from './read-plate.ts';

/**
 * Does the awaited work (dialog, size check, reading) ahead of levhaOkuHandler, which is
 * synchronous and takes the result as its `plate`. A closed dialog gives null, which that handler
 * turns into the status 'iptal'; an unusable file throws instead.
 */
export async function prepareLevha(deps: ServiceDeps, reader: LevhaOkuyucu): Promise<HazirLevha | null> {
  const path = await deps.pickFile({
    title: 'Vergi levhasını seçin (PDF veya görüntü)',
    filters: [{ name: 'Vergi levhası (PDF, PNG, JPEG)', extensions: LEVHA_UZANTILARI }],
  });
  if (!path) return null;
  // The size comes from the file's metadata, so an oversized file is turned away before
  // prepareLevhaFile gets it. A file of exactly the limit passes.
  if ((await stat(path)).size > LEVHA_MAX_BYTES.value)
    throw new ZvError('DOGRULAMA', 'Seçilen dosya vergi levhası olamayacak kadar büyük (15 MB üstü).');
  const plate = await prepareLevhaFile(path, reader);
  // An empty buffer stands for content of no accepted kind; throwing here keeps a plate without
  // bytes from reaching storePlate.
  if (!plate.buffer.length)
    throw new ZvError(
      'DOGRULAMA',
      'Dosyanın içeriği PDF ya da görüntü (PNG, JPEG, WebP) değil; uzantısı değiştirilmiş veya bozuk bir dosya seçilmiş olabilir.',
    );
  return plate;
}

/**
 * Shared by the single-company path and by confirmPlates, so both store plates under the same
 * kinds, size limit and purpose.
 */
export const storePlate = (
  files: FileStore,
  { repo }: HandlerContext,
  companyId: string,
  originalName: string,
  buffer: Uint8Array,
): string =>
  files.save(repo, {
    buffer,
    originalName,
    purpose: 'belge',
    allowedKinds: LEVHA_ALLOWED_KINDS,
    maxBytes: LEVHA_MAX_BYTES.value,
    companyId,
  }).id;

/** The file is kept also when it could not be read; the card is not touched. */
export function levhaOkuHandler(
  ctx: HandlerContext,
  files: FileStore,
  companyId: string,
  plate: HazirLevha | null,
): ResultOf<typeof sektorLevhaOku> {
  // Returns before the company is looked up, so a cancelled choice stores no file and leaves no
  // audit entry.
  if (!plate)
    return {
      status: 'iptal',
      fileName: null,
      fileId: null,
      documentKind: null,
      reason: null,
      ocrUsed: false,
      taxNo: { value: null, matchesCompany: null, message: null },
      taxOffice: null,
      title: null,
      suggestion: null,
      notes: [],
    };
  const { fileName, ocrUsed } = plate;
  const company = toCompany(requireCompany(ctx.db, companyId));
  // Stored before it is judged, because evaluateLevha takes the file's id.
  const fileId = storePlate(files, ctx, companyId, fileName, plate.buffer);
  const { reading, suggestion, taxNo, reason, notes } = evaluateLevha(company, plate, fileId, ctx.nowDate);
  // `okundu` follows the suggestion, not the reading: a document whose kind was recognised but
  // that gave no code is audited as false and answered with 'okunamadi', its `documentKind` still
  // filled.
  const after = {
    dosya: fileName,
    belgeTuru: reading?.kind ?? null,
    okundu: suggestion !== null,
    ocr: ocrUsed,
    oneriKodu: suggestion?.code ?? null,
  };
  ctx.audit({ entityTable: 'uploaded_files', entityId: fileId, companyId, after });
  return {
    status: suggestion ? 'okundu' : 'okunamadi',
    fileName,
    fileId,
    reason,
    ocrUsed,
    taxNo,
    suggestion,
    notes: [...notes],
    documentKind: reading && FAALIYET_BELGE_TURU_ETIKETLERI[reading.kind],
    taxOffice: reading?.taxOffice ?? null,
    title: reading?.title ?? null,
  };
}
