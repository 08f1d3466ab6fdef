// Stored e-invoices as a list to reconcile.

import { createHash } from 'node:crypto';
import { setImmediate } from 'node:timers/promises';
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import { isLira, tlKarsiligi, wholeInLira, withReturnSign } from '#shared/beyanname/efatura/lira.ts';
import {
  type FaturaSatiri,
  faturaTuruOf,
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
import type { RowsAhead } from '../../db/rows-ahead.ts';
import { reconciliationFiles } from '../../db/schema/index.ts';
import {
  type EinvoiceFilter,
  type EinvoiceHead,
  einvoiceHeadPages,
} from '../../db/stores/beyanname/einvoices.ts';
import { findReconciliationFileBySha } from '../../db/stores/beyanname/reconciliation-files.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { toDosyaDto } from '../mutabakat/list-files.ts';
import { assertRowsStand, writeRowsAhead } from '../mutabakat/list-rows.ts';
import { DIRECTION_WORDS } from './invoices.ts';
import { counterpartyOf } from './stored.ts';

/**
 * Lists of other formats share these kinds. What marks a list built here is its format 'xml', by
 * which the kdv-iade code leaves it out.
 */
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
  // Unknown VAT stays null, and a missing or zero withholding leaves the VAT whole.
  if (direction === 'alis' || vatTryMinor === null || !withholdingMinor) return vatTryMinor;
  // The withholding is in the invoice's currency but the VAT is in lira, so it is converted before
  // the two are subtracted.
  const withheld = tlKarsiligi(withholdingMinor, currency, exchangeRate);
  // An amount that can't be converted makes the VAT unknown rather than too high. The absolute
  // value lets either sign lower it: 20000 with a withholding of 10000 or -10000 gives 10000.
  return withheld === null ? null : vatTryMinor - Math.abs(withheld);
}

/**
 * Null if the payable amount has no lira value, which the caller turns into a warning. For foreign
 * currency the total is worked out with the same bookedVat that fills kdvMinor, so both leave out
 * the withheld part. All three amounts get their return sign last, after these sums.
 */
const xmlFaturaSatiri = (
  row: EinvoiceHead & { hasExportCode: boolean },
  rowNo: number,
): FaturaSatiri | null =>
  row.payableTryMinor === null
    ? null
    : {
        rowNo,
        belgeNo: row.invoiceNo,
        ettn: row.ettn,
        tarih: row.issueDate,
        iade: row.isReturn,
        ...faturaTuruOf({
          type: row.invoiceType,
          profile: row.profileId,
          vatMinor: row.vatTryMinor,
          isForeign: !isLira(row.currency),
          isOfExports: row.hasExportCode,
        }),
        ...counterpartyOf(row),
        matrahMinor: withReturnSign(row.baseTryMinor, row.isReturn),
        kdvMinor: withReturnSign(bookedVat(row), row.isReturn),
        toplamMinor: withReturnSign(
          isLira(row.currency)
            ? row.payableTryMinor
            : wholeInLira(row.payableTryMinor, row.baseTryMinor, bookedVat(row)),
          row.isReturn,
        ),
      };

interface XmlList {
  satirlar: FaturaSatiri[];
  uyarilar: string[];
}

async function xmlMutabakatSatirlari(db: Db, filter: EinvoiceFilter): Promise<XmlList> {
  const satirlar: FaturaSatiri[] = [];
  const uyarilar: string[] = [];
  for (const page of einvoiceHeadPages(db, filter)) {
    for (const invoice of page) {
      // Numbered by the rows kept so far, so a skipped invoice leaves no gap: if the second of
      // three is skipped, the third becomes row 2.
      const row = xmlFaturaSatiri(invoice, satirlar.length + 1);
      if (row) satirlar.push(row);
      else
        uyarilar.push(
          `${invoice.invoiceNo} numaralı XML faturası ${invoice.currency} cinsinden ve TL kuru olmadığı için mutabakata alınmadı.`,
        );
    }
    // Lets waiting events run between pages, since reading and converting a page blocks the
    // thread.
    await setImmediate();
  }
  return { satirlar, uyarilar };
}

const ROWS_AT_ONCE = 2000;

/** Of the rows as one JSON text. */
async function digestOf(rows: readonly FaturaSatiri[]): Promise<string> {
  // The brackets and commas are fed by hand, so the rows never have to stand in memory as one long
  // string. Row order counts towards the digest.
  const digest = createHash('sha256').update('[');
  for (let from = 0; from < rows.length; from += ROWS_AT_ONCE) {
    // Cuts the slice's own brackets off. With 4500 rows the slices start at 0, 2000 and 4000, and
    // the last two get a comma in front, so the joins read as they would in one array.
    const some = canonicalJson(rows.slice(from, from + ROWS_AT_ONCE)).slice(1, -1);
    digest.update(from ? `,${some}` : some);
    await setImmediate();
  }
  return digest.update(']').digest('hex');
}

/**
 * Compares by content within one company: another name or note doesn't make the same rows a new
 * list.
 */
function assertNew(db: Db, companyId: string, sha256: string): void {
  const same = findReconciliationFileBySha(db, companyId, sha256);
  if (same)
    throw new ZvError(
      'DOGRULAMA',
      `Bu içerikte bir liste ${same.fileName} adıyla zaten kayıtlı. Kayıtlı listeyi kullanın veya önce arşive alın.`,
    );
}

type Request = InputOf<typeof efaturaXmlMutabakatListesi>;

/** The rows come first: so many would hold up the window in one transaction. */
export async function writeXmlListAhead(rows: RowsAhead, { companyId, yon, baslangic, bitis }: Request) {
  const { db } = rows.handle;
  // A null bound becomes undefined, which leaves that end of the range without a day to filter by.
  const filter = { companyId, direction: yon, from: baslangic ?? undefined, to: bitis ?? undefined };
  const { satirlar, uyarilar } = await xmlMutabakatSatirlari(db, filter);
  // Also reached when every invoice found was skipped for want of a lira value; their warnings are
  // then lost with the error.
  if (!satirlar.length)
    throw new ZvError(
      'DOGRULAMA',
      'Seçilen yön ve tarih aralığında listeye alınabilecek etkin XML faturası yok. Önce XML dosyalarını içe aktarın ya da tarih aralığını genişletin.',
    );
  const sha256 = await digestOf(satirlar);
  // Before the rows are written, so a repeated list fails without that cost.
  assertNew(db, companyId, sha256);
  const totals = totalsOf(satirlar);
  const listId = await writeRowsAhead(rows, satirlar);
  return { listId, sha256, totals, uyarilar, rowCount: satirlar.length };
}

/**
 * Saves the head for rows that writeXmlListAhead has already written. It gets their id, digest and
 * totals instead of working them out again.
 */
export function saveXmlList(
  { companyId, yon, baslangic, bitis, note }: Request,
  ctx: HandlerContext,
  { listId, sha256, totals, uyarilar, rowCount }: Awaited<ReturnType<typeof writeXmlListAhead>>,
): MutabakatDosyasi {
  // The guards run again because the writing ahead awaits between steps, and other requests may
  // have changed the company or saved the same list meanwhile.
  requireActiveCompany(ctx, companyId);
  assertNew(ctx.db, companyId, sha256);
  // Checked before the head is saved, which would otherwise point to rows that no longer stand.
  assertRowsStand(ctx.db, listId);
  const file = {
    kind: EFATURA_XML_MUTABAKAT_TURU[yon],
    fileName: `XML e-Faturalar (${DIRECTION_WORDS[yon]}, ${formatDate(totals.periodStart)} – ${formatDate(totals.periodEnd)})`,
    rowCount,
  };
  // createId gives the head the id under which its rows were written; a new id would part them.
  // Warnings carry rowNo 0 because a skipped invoice has no row in the list. The mapping keeps the
  // bounds as asked, nulls included, while the totals bring the period that the rows cover.
  const saved = saveWithHistory(
    reconciliationFiles,
    {
      ...file,
      ...totals,
      companyId,
      sha256,
      format: 'xml',
      rowsJson: '',
      note,
      mappingJson: canonicalJson({ kaynak: 'efatura-xml', yon, baslangic, bitis }),
      warningsJson: canonicalJson(uyarilar.map((message) => ({ rowNo: 0, message }))),
    },
    ctx.repo,
    'XML e-Faturalardan mutabakat listesi oluşturuldu',
    { createId: listId },
  );
  auditRecord(ctx, {
    table: 'reconciliation_files',
    id: saved.id,
    companyId,
    after: { ...file, totalMinor: totals.totalMinor },
  });
  // Uses the period of the saved rows, not the range asked for, which may be open at either end.
  karsilastirmaTetikleAralik(ctx, companyId, saved.periodStart, saved.periodEnd, ['efatura_muavin']);
  return toDosyaDto(saved);
}
