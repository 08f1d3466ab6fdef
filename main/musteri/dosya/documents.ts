/*
 * Keeps the documents attached to a customer: listing, upload, archiving, download and preview.
 * Upload and download run in two stages: a prepare step does the asynchronous work with the file
 * dialog or the disk, and its result reaches the handler as a third argument, where the rows and
 * the audit entry are written. Handlers that start from a document id load it through
 * requireDocument, which also checks access. Rows leave through documentViews, which joins
 * document, customer and stored file into one shape.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  musteriDocumentDownload,
  musteriDocumentList,
  musteriDocumentPreview,
  musteriDocumentStatus,
  musteriDocumentUpload,
} from '#shared/contracts/musteri/documents.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  MUSTERI_DOC_EXTENSIONS,
  MUSTERI_DOC_MAX_BYTES,
  MUSTERI_DOC_MAX_MB,
} from '#shared/musteri/dosya/codes.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { customerDocuments } from '../../db/schema/index.ts';
import {
  type CustomerDocumentDetail,
  getCustomerDocument,
  listCustomerDocuments,
} from '../../db/stores/musteri/customer-documents.ts';
import { userNames } from '../../db/stores/users/users.ts';
import type { PickedFile } from '../../files/lists/read-picked.ts';
import { PREVIEW_PREFIX } from '../../files/preview-tokens.ts';
import { saveStoredCopy } from '../../files/save-stored-copy.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { assertCustomerAccess, requireCustomer, requireWritableCustomer } from '../access.ts';
import { type ArchiveChange, setArchived } from '../archiving.ts';

export function registerDocumentHandlers(router: Router, deps: ServiceDeps): void {
  router.handle(musteriDocumentList, list);
  // The wrapper exists to hand deps on: upload needs the file store besides the three arguments
  // that come from the router.
  router.handle(
    musteriDocumentUpload,
    (input, ctx, picked: PickedFile | null) => upload(input, ctx, picked, deps),
    { prepare: ({ customerId }, ctx) => pickDocument(customerId, ctx, deps) },
  );
  router.handle(musteriDocumentStatus, setStatus);
  // The prepare step writes the copy and yields its file name, or null; noteDownload then audits
  // what was really written.
  router.handle(musteriDocumentDownload, noteDownload, {
    prepare: ({ id }, ctx) => saveStoredCopy(deps, requireDocument(ctx, id).file),
  });
  router.handle(musteriDocumentPreview, ({ id }, ctx) => preview(id, ctx, deps));
}

const ALL_FILES = { name: 'Tüm dosyalar', extensions: ['*'] };
/**
 * These are kinds of content, not extensions. The dialog also offers ALL_FILES, so a chosen name
 * says little, and the kinds go to files.save with the buffer.
 */
const ALLOWED_KINDS = ['png', 'jpeg', 'gif', 'webp', 'pdf', 'zip', 'ole', 'text'] as const;

/** Office files are stored as the containers that they are; their names tell the rest. */
const NAMED_TYPES: Readonly<Record<string, string>> = {
  'application/zip docx': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/zip xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  'application/x-ole-storage doc': 'application/msword',
  'application/x-ole-storage xls': 'application/vnd.ms-excel',
  'text/plain csv': 'text/csv',
};

/**
 * 'Teklif.XLSX' gives 'xlsx'. A name without an extension gives an empty string, which completes
 * no key of NAMED_TYPES.
 */
const extensionOf = (name: string) => extname(name).slice(1).toLowerCase();

/**
 * User names are loaded once and shared by the returned mapper, so a long list doesn't load them
 * again per row. The type shown joins stored type and extension: 'application/zip' with
 * 'teklif.xlsx' becomes the spreadsheet type, while the same type with 'teklif.zip' has no key and
 * stays as stored. An unknown or absent uploader becomes null.
 */
function documentViews(db: Db) {
  const users = userNames(db);
  return ({ document, file, ...customer }: CustomerDocumentDetail) => ({
    ...document,
    ...customer,
    originalName: file.originalName,
    mime: NAMED_TYPES[`${file.mime} ${extensionOf(file.originalName)}`] ?? file.mime,
    sizeBytes: file.sizeBytes,
    sha256: file.sha256,
    uploadedByName: users.get(file.uploadedBy ?? '') ?? null,
  });
}

/**
 * The company check has to follow the lookup, because the company is known from the row alone. An
 * unknown id ends earlier, with BULUNAMADI.
 */
function requireDocument(ctx: HandlerContext, id: string): CustomerDocumentDetail {
  assertCustomerAccess(ctx);
  const found = getCustomerDocument(ctx.db, id);
  if (!found) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Belge'));
  ctx.assertCompanyAccess(found.companyId);
  return found;
}

function list({ companyId, ...filter }: InputOf<typeof musteriDocumentList>, ctx: HandlerContext) {
  assertCustomerAccess(ctx);
  // A customer named in the filter is checked by itself; without one, the company ids passed below
  // are what bounds the result.
  if (filter.customerId) requireCustomer(ctx, filter.customerId);
  return listCustomerDocuments(ctx.db, {
    ...filter,
    companyIds: companyIdsInReach(ctx, companyId),
  }).map(documentViews(ctx.db));
}

async function pickDocument(
  customerId: string,
  ctx: HandlerContext,
  deps: ServiceDeps,
): Promise<PickedFile | null> {
  // Checked before the dialog opens, so nobody picks a file for a customer whose file they may not
  // change.
  requireWritableCustomer(ctx, customerId);
  const path = await deps.pickFile({
    title: 'Müşteri belgesi seç',
    filters: [{ name: 'Belgeler', extensions: MUSTERI_DOC_EXTENSIONS }, ALL_FILES],
  });
  // A closed dialog isn't an error: null travels on to upload, which answers 'iptal'.
  if (!path) return null;
  // The size is taken before reading, so an oversized file isn't loaded into memory. A file of
  // exactly the maximum passes.
  if ((await stat(path)).size > MUSTERI_DOC_MAX_BYTES)
    throw new ZvError('DOGRULAMA', `Dosya boyutu ${MUSTERI_DOC_MAX_MB} MB sınırını aşıyor.`);
  return { buffer: await readFile(path), fileName: basename(path) };
}

function upload(
  { customerId, docType, title }: InputOf<typeof musteriDocumentUpload>,
  ctx: HandlerContext,
  picked: PickedFile | null,
  { files }: ServiceDeps,
): ResultOf<typeof musteriDocumentUpload> {
  if (!picked) return { status: 'iptal' };
  // Asked again although pickDocument did so: the dialog may have stood open for long, and the
  // company id is needed here anyway.
  const { companyId } = requireWritableCustomer(ctx, customerId);
  const { buffer, fileName } = picked;
  const file = files.save(ctx.repo, {
    buffer,
    originalName: fileName,
    purpose: 'belge',
    allowedKinds: ALLOWED_KINDS,
    maxBytes: MUSTERI_DOC_MAX_BYTES,
    companyId,
    ownRecord: true,
  });
  // The file has to be saved first, since this row refers to its id. Without a title the file's
  // name serves as one.
  const saved = saveWithHistory(
    customerDocuments,
    { customerId, fileId: file.id, docType, title: title ?? fileName },
    ctx.repo,
  );
  auditRecord(ctx, {
    table: 'customer_documents',
    id: saved.id,
    companyId,
    after: { title: saved.title, docType, fileName, sha256: file.sha256 },
  });
  // The row is read back through requireDocument to get the customer and file fields that the
  // saved row lacks.
  return { status: 'ok', document: documentViews(ctx.db)(requireDocument(ctx, saved.id)) };
}

function setStatus(change: ArchiveChange, ctx: HandlerContext) {
  const found = requireDocument(ctx, change.id);
  // The document's own customer decides whether the change is allowed; the input carries no say in
  // it.
  const { companyId } = requireWritableCustomer(ctx, found.document.customerId);
  const document = setArchived(ctx, customerDocuments, found.document, change, {
    companyId,
    subject: 'Belge',
  });
  return documentViews(ctx.db)({ ...found, document });
}

function noteDownload(
  { id }: { id: string },
  ctx: HandlerContext,
  fileName: string | null,
): ResultOf<typeof musteriDocumentDownload> {
  // No name means that no copy was written, so there is no download to audit.
  if (!fileName) return { status: 'iptal', fileName };
  auditRecord(ctx, {
    table: 'customer_documents',
    id,
    companyId: requireDocument(ctx, id).companyId,
    after: { fileName },
  });
  return { status: 'ok', fileName };
}

/**
 * Judges the stored type, not the one that documentViews shows: a csv is stored as 'text/plain'
 * and previews as text, whereas a docx is stored as a zip and gets null.
 */
function previewKind(mime: string) {
  if (mime.startsWith('image/')) return 'image';
  if (mime === 'application/pdf') return 'pdf';
  return mime === 'text/plain' ? 'text' : null;
}

function preview(
  id: string,
  ctx: HandlerContext,
  { files, previews }: ServiceDeps,
): ResultOf<typeof musteriDocumentPreview> {
  const { file } = requireDocument(ctx, id);
  const kind = previewKind(file.mime);
  if (!kind)
    return {
      kind,
      url: null,
      reason: 'Bu dosya türü pencerede gösterilemiyor. Belgeyi indirip ilgili programda açın.',
    };
  // A damaged file is told here: the frame that shows it could only stay empty.
  files.read(file);
  const token = previews.issue(file);
  // Addresses end with the session: clearing the tokens makes one that was handed out earlier
  // answer 404.
  ctx.sessions.afterSession(() => previews.clear());
  return { kind, url: PREVIEW_PREFIX + token, reason: null };
}
