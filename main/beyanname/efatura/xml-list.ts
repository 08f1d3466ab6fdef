// Stored e-invoices as a list to reconcile.

import { createHash } from 'node:crypto';
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import { tlKarsiligi, withReturnSign } from '#shared/beyanname/efatura/lira.ts';
import {
  type FaturaSatiri,
  type MutabakatDosyaTuru,
  totalsOf,
} from '#shared/beyanname/mutabakat/invoice-list.ts';
import type { efaturaXmlMutabakatListesi } from '#shared/contracts/beyanname/efatura-xml.ts';
import type { MutabakatDosyasi } from '#shared/contracts/beyanname/mutabakat.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatDate } from '#shared/text/dates.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { karsilastirmaTetikleAralik } from '../../belge/comparisons.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reconciliationFiles } from '../../db/schema/index.ts';
import {
  type EinvoiceFilter,
  type EinvoiceHead,
  listEinvoiceHeads,
} from '../../db/stores/beyanname/einvoices.ts';
import { findReconciliationFileBySha } from '../../db/stores/beyanname/reconciliation-files.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { toDosyaDto } from '../mutabakat/list-files.ts';
import { DIRECTION_WORDS } from './invoices.ts';
import { counterpartyOf } from './stored.ts';

const EFATURA_XML_MUTABAKAT_TURU: Readonly<Record<InvoiceDirection, MutabakatDosyaTuru>> = {
  satis: 'efatura_satis',
  alis: 'efatura_alis',
};

/** A seller books only the VAT that the buyer doesn't withhold; a buyer deducts all of it. */
function bookedVat({
  direction,
  vatTryMinor,
  withholdingMinor,
  currency,
  exchangeRate,
}: EinvoiceHead): number | null {
  if (direction === 'alis' || vatTryMinor === null || !withholdingMinor) return vatTryMinor;
  const withheld = tlKarsiligi(withholdingMinor, currency, exchangeRate);
  return withheld === null ? null : vatTryMinor - Math.abs(withheld);
}

const xmlFaturaSatiri = (row: EinvoiceHead, rowNo: number): FaturaSatiri | null =>
  row.payableTryMinor === null
    ? null
    : {
        rowNo,
        belgeNo: row.invoiceNo,
        ettn: row.ettn,
        tarih: row.issueDate,
        iade: row.isReturn,
        ...counterpartyOf(row),
        matrahMinor: withReturnSign(row.baseTryMinor, row.isReturn),
        kdvMinor: withReturnSign(bookedVat(row), row.isReturn),
        toplamMinor: withReturnSign(row.payableTryMinor, row.isReturn),
      };

function xmlMutabakatSatirlari(
  db: Db,
  filter: EinvoiceFilter,
): { satirlar: FaturaSatiri[]; uyarilar: string[] } {
  const satirlar: FaturaSatiri[] = [];
  const uyarilar: string[] = [];
  for (const invoice of listEinvoiceHeads(db, filter)) {
    const row = xmlFaturaSatiri(invoice, satirlar.length + 1);
    if (row) satirlar.push(row);
    else
      uyarilar.push(
        `${invoice.invoiceNo} numaralı XML faturası ${invoice.currency} cinsinden ve TL kuru olmadığı için mutabakata alınmadı.`,
      );
  }
  return { satirlar, uyarilar };
}

export function saveXmlList(
  { companyId, yon, baslangic, bitis, note }: InputOf<typeof efaturaXmlMutabakatListesi>,
  ctx: HandlerContext,
): MutabakatDosyasi {
  requireActiveCompany(ctx, companyId);
  const filter = { companyId, direction: yon, from: baslangic ?? undefined, to: bitis ?? undefined };
  const { satirlar, uyarilar } = xmlMutabakatSatirlari(ctx.db, filter);
  if (!satirlar.length)
    throw new ZvError(
      'DOGRULAMA',
      'Seçilen yön ve tarih aralığında listeye alınabilecek etkin XML faturası yok. Önce XML dosyalarını içe aktarın ya da tarih aralığını genişletin.',
    );
  const rowsJson = canonicalJson(satirlar);
  const sha256 = createHash('sha256').update(rowsJson).digest('hex');
  const same = findReconciliationFileBySha(ctx.db, companyId, sha256);
  if (same)
    throw new ZvError(
      'DOGRULAMA',
      `Bu içerikte bir liste ${same.fileName} adıyla zaten kayıtlı. Kayıtlı listeyi kullanın veya önce arşive alın.`,
    );
  const totals = totalsOf(satirlar);
  const file = {
    kind: EFATURA_XML_MUTABAKAT_TURU[yon],
    fileName: `XML e-Faturalar (${DIRECTION_WORDS[yon]}, ${formatDate(totals.periodStart)} – ${formatDate(totals.periodEnd)})`,
    rowCount: satirlar.length,
  };
  const saved = saveWithHistory(
    reconciliationFiles,
    {
      ...file,
      ...totals,
      companyId,
      sha256,
      format: 'xml',
      rowsJson,
      note,
      mappingJson: canonicalJson({ kaynak: 'efatura-xml', yon, baslangic, bitis }),
      warningsJson: canonicalJson(uyarilar.map((message) => ({ rowNo: 0, message }))),
    },
    ctx.repo,
    'XML e-Faturalardan mutabakat listesi oluşturuldu',
  );
  auditRecord(ctx, {
    table: 'reconciliation_files',
    id: saved.id,
    companyId,
    after: { ...file, totalMinor: totals.totalMinor },
  });
  karsilastirmaTetikleAralik(ctx, companyId, saved.periodStart, saved.periodEnd, ['efatura_muavin']);
  return toDosyaDto(saved);
}
