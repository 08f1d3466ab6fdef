/*
 * Describes how customer documents are listed, uploaded, archived, downloaded and previewed, each
 * as a schema for the input and one for the answer. List, upload and status change answer with the
 * same document record, so a caller can refresh its copy from any of them. Download and preview
 * take just an id and answer with an outcome instead of the record.
 */
import { z } from 'zod';
import { MUSTERI_DOC_TYPES } from '../../musteri/dosya/codes.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText } from '../fields.ts';
import { archivableRecord, archiveChange, customerRead, customerWrite } from './common.ts';

/**
 * `docType` is plain text here, while upload takes a code from `MUSTERI_DOC_TYPES`; a stored
 * document with a code outside that list can still be read.
 */
const documentSchema = archivableRecord.extend({
  customerId: z.string(),
  customerTitle: z.string(),
  companyId: z.string(),
  fileId: z.string(),
  title: z.string(),
  docType: z.string(),
  originalName: z.string(),
  mime: z.string(),
  sizeBytes: z.int(),
  sha256: z.string(),
  uploadedByName: nullableText,
});
export type CustomerDocument = z.output<typeof documentSchema>;

export const musteriDocumentList = defineProcedure({
  name: 'musteri.documentList',
  description: 'Bir müşterinin ya da şirketlerin müşteri belgelerini yeniden eskiye verir.',
  input: z.object({
    companyId: idSchema.optional(),
    customerId: idSchema.optional(),
    includeArchived: z.boolean().default(false),
  }),
  output: z.array(documentSchema),
  ...customerRead,
});

/**
 * A cancelled choice is a normal answer, not an error. 'iptal' carries no document, so `status`
 * has to be tested before `document` is read.
 */
export const musteriDocumentUpload = defineProcedure({
  name: 'musteri.documentUpload',
  description: 'Seçilen dosyayı müşteri dosyasına belge olarak ekler. Başlık verilmezse dosyanın adı alınır.',
  input: z.object({
    customerId: z.ulid('Müşteriyi seçin.'),
    docType: z.enum(MUSTERI_DOC_TYPES, 'Belgenin türünü seçin.'),
    title: optionalText(200),
  }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('iptal') }),
    z.object({ status: z.literal('ok'), document: documentSchema }),
  ]),
  permission: 'create',
  ...customerWrite,
});

export const musteriDocumentStatus = defineProcedure({
  name: 'musteri.documentStatus',
  description: 'Belgeyi arşive alır ya da arşivden çıkarır.',
  input: archiveChange,
  output: documentSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * The schema does not tie `fileName` to `status`, so a caller has to allow for null even after
 * 'ok'.
 */
export const musteriDocumentDownload = defineProcedure({
  name: 'musteri.documentDownload',
  description: 'Belgeyi kullanıcının seçtiği yere kaydeder.',
  input: z.object({ id: idSchema }),
  output: z.object({ status: z.enum(['ok', 'iptal']), fileName: nullableText }),
  permission: 'export',
  ...customerWrite,
});

/**
 * `kind`, `url` and `reason` may each be null on their own; test `url` itself before opening it.
 */
export const musteriDocumentPreview = defineProcedure({
  name: 'musteri.documentPreview',
  description: 'Pencerede gösterilebilen belge için kısa ömürlü bir önizleme adresi verir.',
  input: z.object({ id: idSchema }),
  output: z.object({
    kind: z.enum(['image', 'pdf', 'text']).nullable(),
    url: nullableText,
    reason: nullableText,
  }),
  ...customerRead,
});

export const documentContracts = [
  musteriDocumentList,
  musteriDocumentUpload,
  musteriDocumentStatus,
  musteriDocumentDownload,
  musteriDocumentPreview,
] as const;
