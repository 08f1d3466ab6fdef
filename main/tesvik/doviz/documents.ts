/*
 * Keeps the state of each paper on a sale's checklist and the uploaded file that belongs to it. A
 * typed-in change and an upload both end in recordDocument, which checks the change, writes it
 * with history, adds an audit record and reads the line back. An upload runs in two halves:
 * pickDocument waits for the user and the disk, then uploadDocument does its work without waiting
 * and takes what the first half returned. Taking a copy is split the same way, with saveCopy first
 * and noteCopy after it. The halves share no state but the picked file or the copied file's name,
 * and null there means that the user cancelled.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { DdBelge } from '#shared/contracts/tesvik/doviz/file-state.ts';
import type {
  dovizBelgeIndir,
  dovizBelgeKaydet,
  dovizBelgeYukle,
} from '#shared/contracts/tesvik/doviz/operations.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  DD_BELGE_EN_COK_MB,
  DD_BELGE_UZANTILARI,
  type DdBelgeUzantisi,
} from '#shared/tesvik/doviz/belge-dosyasi.ts';
import { DD_BELGE_LISTELERI } from '#shared/tesvik/doviz/belgeler.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { ddDocuments } from '../../db/schema/index.ts';
import { findDdDocument, listDdDocuments } from '../../db/stores/tesvik/doviz/documents.ts';
import type { DdTransactionRow } from '../../db/stores/tesvik/doviz/transactions.ts';
import { getUploadedFile } from '../../db/stores/uploaded-files.ts';
import type { PickedFile } from '../../files/lists/read-picked.ts';
import { saveStoredCopy } from '../../files/save-stored-copy.ts';
import type { FileKind } from '../../files/sniff.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireOpenTransaction, requireTransaction } from './access.ts';
import { ddParametreleri } from './inputs.ts';
import { saleDocuments } from './transaction-view.ts';

/**
 * The same bound serves the check before reading and the one passed to the file store. A limit of
 * 10 MB would give 10,485,760 bytes.
 */
const MOST_BYTES = DD_BELGE_EN_COK_MB * 1024 * 1024;

/**
 * Ties an accepted extension to the kind expected of its content. The Record type makes a new
 * extension without an entry here a compile error. docx and xlsx are both zip containers, and doc
 * and xls share the ole one, so the kind alone can't tell Word from Excel.
 */
const KINDS: Readonly<Record<DdBelgeUzantisi, FileKind>> = {
  pdf: 'pdf',
  jpg: 'jpeg',
  jpeg: 'jpeg',
  png: 'png',
  docx: 'zip',
  xlsx: 'zip',
  doc: 'ole',
  xls: 'ole',
};

/**
 * What both ways of recording hand to recordDocument. Version and reason may be absent here
 * because the first record of a paper needs neither.
 */
interface DocumentChange {
  belge: string;
  state: 'taslak_hazir' | 'kayitli';
  reference: string | null;
  version?: number | undefined;
  reason?: string | undefined;
  /**
   * Absent when no new file comes with the change; the file stored before then stays linked.
   */
  uploadedFileId?: string;
}

export function saveDocument(
  { companyId, transactionId, ...change }: InputOf<typeof dovizBelgeKaydet>,
  ctx: HandlerContext,
): DdBelge {
  return recordDocument(ctx, requireOpenTransaction(ctx, companyId, transactionId), change);
}

/**
 * All checks come before the first write, so a rejected change leaves neither a row nor an audit
 * record. The sale must already have passed requireOpenTransaction, as this function doesn't test
 * that itself.
 */
function recordDocument(ctx: HandlerContext, sale: DdTransactionRow, change: DocumentChange): DdBelge {
  const { belge: code, state, version, reason } = change;
  // The checklist depends on the kind of sale, so a code that is valid for one kind can be refused
  // for another.
  const definition = DD_BELGE_LISTELERI[sale.kind].find(({ kod }) => kod === code);
  if (!definition) throw new ZvError('DOGRULAMA', 'Bu belge, işlem türünün kontrol listesinde yok.');
  if (state === 'taslak_hazir' && !definition.taslakUretilir)
    throw new ZvError(
      'DOGRULAMA',
      'Bu belge için program taslak üretmez; belgeyi dış kaynaktan alıp kaydedin.',
    );
  // Looks only at what this change brings. A reference or file stored earlier doesn't satisfy it,
  // although the values below would carry that over. An upload passes through its new file id.
  if (state === 'kayitli' && !change.reference && !change.uploadedFileId)
    throw fieldError(
      'reference',
      'İmzalı veya onaylı belgeyi kaydetmek için belge numarasını ya da açıklamasını yazın veya dosyasını yükleyin.',
      { issue: 'Belge numarası veya açıklaması gerekli.' },
    );

  const { companyId, id: transactionId } = sale;
  const before = findDdDocument(ctx.db, transactionId, code);
  // A correction must name the version it was based on and say why. Without this test, a form
  // opened before the first record existed could change that record unnoticed.
  if (before && !(version && reason))
    throw new ZvError(
      'DOGRULAMA',
      'Bu belge için kayıt zaten var. Düzeltmek için sürüm ve gerekçe gerekir; sayfayı yenileyip tekrar deneyin.',
    );
  // A null reference or a missing file id means "leave as it is", so neither can be used to clear
  // the stored value. Only the timestamp of the new state is among the values: registering a paper
  // passes no draft time.
  const values = {
    docState: state,
    reference: change.reference ?? before?.reference ?? null,
    uploadedFileId: change.uploadedFileId ?? before?.uploadedFileId ?? null,
    ...(state === 'kayitli' ? { registeredAt: ctx.now } : { draftAt: ctx.now }),
  };
  // After the check above, an existing row surely has a version, so the second branch is reached
  // only for a first record. That one gets a fixed reason by its state.
  const saved =
    before && version
      ? saveWithHistory(ddDocuments, { id: before.id, version, ...values }, ctx.repo, reason)
      : saveWithHistory(
          ddDocuments,
          { companyId, transactionId, code, ...values },
          ctx.repo,
          state === 'kayitli' ? 'İmzalı / onaylı belge kaydedildi' : 'Belge durumu işlendi',
        );
  // The reference is taken from the saved row, so the audit also shows one that was carried over.
  // A first record has no earlier state and no reason.
  auditRecord(ctx, {
    table: 'dd_documents',
    id: saved.id,
    companyId,
    before: before && { state: before.docState, reference: before.reference },
    after: { code, state, reference: saved.reference },
    reason: before && reason,
  });
  return documentView(ctx, sale, code);
}

/**
 * Builds the line from the database after the save, because the due date and the days left are
 * worked out from the sale, today and the parameters and aren't among the saved values.
 */
function documentView(ctx: HandlerContext, sale: DdTransactionRow, code: string): DdBelge {
  const documents = saleDocuments(sale, listDdDocuments(ctx.db, [sale.id]), {
    today: todayOf(ctx),
    parameters: ddParametreleri(ctx.db),
  });
  const found = documents.find((document) => document.code === code);
  if (!found) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Belge satırı'));
  return found;
}

type Upload = InputOf<typeof dovizBelgeYukle>;

/**
 * First half of an upload. The sale is checked before the dialog opens, so nobody picks a file for
 * a sale that can't take one. The filter for all files lets any extension through here;
 * uploadDocument decides on it.
 */
export async function pickDocument(
  { companyId, transactionId }: Upload,
  ctx: HandlerContext,
  deps: ServiceDeps,
): Promise<PickedFile | null> {
  requireOpenTransaction(ctx, companyId, transactionId);
  const path = await deps.pickFile({
    title: 'İmzalı veya onaylı belgeyi seç',
    filters: [
      { name: 'Belgeler', extensions: [...DD_BELGE_UZANTILARI] },
      { name: 'Tüm dosyalar', extensions: ['*'] },
    ],
  });
  if (!path) return null;
  // The size is asked of the file system first, so that an oversized file isn't loaded into
  // memory. A file of exactly the limit passes.
  if ((await stat(path)).size > MOST_BYTES)
    throw new ZvError('DOGRULAMA', `Dosya boyutu ${DD_BELGE_EN_COK_MB} MB sınırını aşıyor.`);
  return { buffer: await readFile(path), fileName: basename(path) };
}

export function uploadDocument(
  { companyId, transactionId, belge, reference }: Upload,
  ctx: HandlerContext,
  picked: PickedFile | null,
  { files }: ServiceDeps,
): ResultOf<typeof dovizBelgeYukle> {
  if (!picked) return { status: 'iptal' };
  // Checked a second time because the sale can have changed while the dialog was open.
  const sale = requireOpenTransaction(ctx, companyId, transactionId);
  const { buffer, fileName } = picked;
  // "Dekont.PDF" gives ".PDF", then "PDF", then "pdf", which is on the list. Only the last
  // extension counts, and a name without one finds nothing.
  const extension = DD_BELGE_UZANTILARI.find((one) => one === extname(fileName).slice(1).toLowerCase());
  if (!extension) throw new ZvError('DOGRULAMA', 'PDF, görüntü (JPG, PNG), Word veya Excel dosyası seçin.');
  // The file goes in before the document record because that record needs its id. Only the kind
  // that fits the extension is allowed, not every accepted kind.
  const file = files.save(ctx.repo, {
    buffer,
    originalName: fileName,
    purpose: 'belge',
    allowedKinds: [KINDS[extension]],
    maxBytes: MOST_BYTES,
    companyId,
    ownRecord: true,
  });
  const stored = findDdDocument(ctx.db, transactionId, belge);
  // Only a registered paper hands its reference on. What was noted for a draft isn't taken as the
  // number of the signed paper.
  const signed = stored?.docState === 'kayitli' ? stored : null;
  const signedFile = signed?.uploadedFileId ? getUploadedFile(ctx.db, signed.uploadedFileId) : null;
  // The name of an earlier file is no number that somebody recorded.
  const recorded = signed?.reference === signedFile?.originalName ? null : signed?.reference;
  // A reference given now wins, then a number recorded earlier, then the file name. If "a.pdf" was
  // uploaded without a number, its reference is "a.pdf"; uploading "b.pdf" drops that and stores
  // "b.pdf", while a recorded "2025/14" would stay. The version comes from the row just read,
  // which with the fixed reason meets the rule for corrections in recordDocument.
  return {
    status: 'ok',
    document: recordDocument(ctx, sale, {
      belge,
      state: 'kayitli',
      reference: reference ?? recorded ?? fileName,
      uploadedFileId: file.id,
      ...(stored && { version: stored.version, reason: 'Belge dosyası yüklendi' }),
    }),
  };
}

/** Copies the uploaded document to where the user wants it. */
export function saveCopy(
  { companyId, transactionId, belge }: InputOf<typeof dovizBelgeIndir>,
  ctx: HandlerContext,
  deps: ServiceDeps,
): Promise<string | null> {
  // Asks only for the sale and not for an open one, since taking a copy changes nothing in it.
  const { id } = requireTransaction(ctx, companyId, transactionId);
  const fileId = findDdDocument(ctx.db, id, belge)?.uploadedFileId;
  const file = fileId && getUploadedFile(ctx.db, fileId);
  // Reached when the paper has no record, its record has no file, or the file's row isn't found.
  if (!file)
    throw new ZvError('BULUNAMADI', 'Bu belge için yüklenmiş dosya yok. Önce belge dosyasını yükleyin.');
  return saveStoredCopy(deps, file);
}

/**
 * Runs after saveCopy and audits only a copy that was made. The entry is filed under the sale,
 * with the paper's code in its content.
 */
export function noteCopy(
  { companyId, transactionId, belge }: InputOf<typeof dovizBelgeIndir>,
  ctx: HandlerContext,
  fileName: string | null,
): ResultOf<typeof dovizBelgeIndir> {
  if (!fileName) return { status: 'iptal', fileName };
  auditRecord(ctx, {
    table: 'dd_transactions',
    id: transactionId,
    companyId,
    after: { belge, fileName },
  });
  return { status: 'ok', fileName };
}
