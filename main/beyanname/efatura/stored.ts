/*
 * Turns stored e-invoice rows into the shapes that the handlers and the kdv-iade code read: the
 * DTO, the other party, and the lines and taxes kept as JSON. A head is enough for the first two,
 * while detailsOf needs the full row.
 */
import { z } from 'zod';
import {
  kdvKirilimiSchema,
  tevkifatSchema,
  ublBulguSchema,
  ublSatirSchema,
} from '#shared/beyanname/efatura/invoice.ts';
import type { Efatura } from '#shared/contracts/beyanname/efatura-xml.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { EinvoiceHead, EinvoiceRow } from '../../db/stores/beyanname/einvoices.ts';

/**
 * The fallback covers the whole array: one finding that fails its schema empties the list, not
 * just its own place.
 */
const findingsSchema = z.array(ublBulguSchema).catch([]);
const linesSchema = z.array(ublSatirSchema).catch([]);
/**
 * Each list falls back by itself, so a bad tevkifat leaves kdvKirilimi readable. The outer
 * fallback serves a value that is no object at all.
 */
const taxesSchema = z
  .object({ kdvKirilimi: z.array(kdvKirilimiSchema).catch([]), tevkifat: z.array(tevkifatSchema).catch([]) })
  .catch({ kdvKirilimi: [], tevkifat: [] });

/** What can't be read of them counts as empty. */
export const detailsOf = ({ linesJson, taxJson }: EinvoiceRow) => ({
  satirlar: linesSchema.parse(parseJson(linesJson)),
  ...taxesSchema.parse(parseJson(taxJson)),
});

export const counterpartyOf = (row: EinvoiceHead) =>
  row.direction === 'satis'
    ? { karsiVkn: row.customerTaxNo, karsiUnvan: row.customerName }
    : { karsiVkn: row.supplierTaxNo, karsiUnvan: row.supplierName };

/**
 * Findings are parsed only while the row needs review; otherwise bulgular is empty, whatever
 * findingsJson holds.
 */
export const toFaturaDto = (row: EinvoiceHead): Efatura => ({
  id: row.id,
  companyId: row.companyId,
  ettn: row.ettn,
  faturaNo: row.invoiceNo,
  tarih: row.issueDate,
  yon: row.direction,
  yonKaynagi: row.directionSource,
  profil: row.profileId,
  tip: row.invoiceType,
  iade: row.isReturn,
  saticiVkn: row.supplierTaxNo,
  saticiUnvan: row.supplierName,
  aliciVkn: row.customerTaxNo,
  aliciUnvan: row.customerName,
  paraBirimi: row.currency,
  kur: row.exchangeRate,
  matrahMinor: row.baseMinor,
  kdvMinor: row.vatMinor,
  vergiDahilMinor: row.grossMinor,
  tevkifatMinor: row.withholdingMinor,
  odenecekMinor: row.payableMinor,
  matrahTlMinor: row.baseTryMinor,
  kdvTlMinor: row.vatTryMinor,
  odenecekTlMinor: row.payableTryMinor,
  dogrulanmali: row.needsReview,
  bulgular: row.needsReview ? findingsSchema.parse(parseJson(row.findingsJson)) : [],
  satirSayisi: row.lineCount,
  kaynakDosya: row.sourceFileName,
  status: row.status,
  note: row.note,
  version: row.version,
  createdAt: row.createdAt,
  createdBy: row.createdBy,
  updatedAt: row.updatedAt,
  updatedBy: row.updatedBy,
});
