/*
 * Saves a selection of invoices that was read earlier and reports how many were stored, skipped as
 * duplicates or left without a direction. The items come from the selection's token, are checked
 * for duplicates anew and are written one by one with history. If none can be stored the call
 * fails and the selection stays open, so the user can add directions and try again.
 */
import type { UblFatura } from '#shared/beyanname/efatura/invoice.ts';
import type { efaturaXmlKaydet } from '#shared/contracts/beyanname/efatura-xml.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reconciliationEinvoices } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { type InvoicePicks, withDuplicates } from './picks.ts';

/**
 * Maps a parsed invoice to its table columns. Lines, tax details and findings go in as JSON text,
 * and `lineCount` keeps the number of lines readable without parsing it.
 */
const columnsOf = (fatura: UblFatura) => ({
  ettn: fatura.ettn,
  invoiceNo: fatura.faturaNo,
  issueDate: fatura.duzenlemeTarihi,
  profileId: fatura.profil,
  invoiceType: fatura.tip,
  isReturn: fatura.iade,
  supplierTaxNo: fatura.satici.kimlikNo,
  supplierTaxKind: fatura.satici.kimlikTuru,
  supplierName: fatura.satici.unvan,
  customerTaxNo: fatura.alici.kimlikNo,
  customerTaxKind: fatura.alici.kimlikTuru,
  customerName: fatura.alici.unvan,
  currency: fatura.paraBirimi,
  exchangeRate: fatura.kur,
  baseMinor: fatura.matrahMinor,
  vatMinor: fatura.kdvMinor,
  grossMinor: fatura.vergiDahilMinor,
  withholdingMinor: fatura.tevkifatMinor,
  payableMinor: fatura.odenecekMinor,
  baseTryMinor: fatura.matrahTlMinor,
  vatTryMinor: fatura.kdvTlMinor,
  payableTryMinor: fatura.odenecekTlMinor,
  needsReview: fatura.dogrulanmali,
  linesJson: JSON.stringify(fatura.satirlar),
  taxJson: JSON.stringify({ kdvKirilimi: fatura.kdvKirilimi, tevkifat: fatura.tevkifat }),
  findingsJson: JSON.stringify(fatura.bulgular),
  lineCount: fatura.satirlar.length,
});

export function savePick(
  picks: InvoicePicks,
  input: InputOf<typeof efaturaXmlKaydet>,
  ctx: HandlerContext,
): ResultOf<typeof efaturaXmlKaydet> {
  const { companyId, token, yonKararlari, varsayilanYon, note } = input;
  requireActiveCompany(ctx, companyId);
  // Keyed by the position each invoice got when the selection was opened, not by its place in the
  // preview.
  const decided = new Map(yonKararlari.map(({ anahtar, yon }) => [anahtar, yon]));
  const counts = { kaydedilen: 0, dogrulanmali: 0, mukerrer: 0, yonsuz: 0 };
  // Duplicates are looked up again: another pick may have been saved since this one was shown.
  for (const item of withDuplicates(ctx.db, companyId, picks.require(ctx, input))) {
    const { anahtar, yon, fatura, dosya: sourceFileName, sha256: sourceSha256, mukerrerNedeni } = item;
    // The user's decision on the invoice beats the direction found from the tax numbers, and the
    // general default only fills what is still open. An invoice recognised as a sale stays one
    // even if the default says purchase.
    const direction = decided.get(anahtar) ?? yon ?? varsayilanYon;
    // Duplicates are counted first, so one that also lacks a direction isn't reported as waiting
    // for a decision.
    if (mukerrerNedeni) counts.mukerrer++;
    else if (!direction) counts.yonsuz++;
    else {
      // Compares the result and not its origin: a user who confirms the recognised direction still
      // leaves 'vkn' as the source.
      const directionSource = direction === yon ? 'vkn' : 'kullanici';
      saveWithHistory(
        reconciliationEinvoices,
        { ...columnsOf(fatura), companyId, direction, directionSource, sourceFileName, sourceSha256, note },
        ctx.repo,
        'e-Fatura XML dosyasından içe aktarıldı',
      );
      counts.kaydedilen++;
      if (fatura.dogrulanmali) counts.dogrulanmali++;
    }
  }
  // Applies only when nothing at all was stored. A missing direction is named first, since the
  // user can still do something about it.
  if (!counts.kaydedilen)
    throw new ZvError(
      'DOGRULAMA',
      counts.yonsuz
        ? 'Faturaların yönü belirlenemedi. Her biri için ya da hepsi için satış veya alış seçin.'
        : 'Kaydedilecek yeni fatura yok; seçilenlerin hepsi zaten kayıtlı.',
    );
  ctx.audit({ entityTable: 'reconciliation_einvoices', companyId, after: counts });
  // Waits for the commit, so that a rolled back save doesn't cost the user the selection. After a
  // partial success the token is gone too, and skipped invoices must be read again.
  ctx.afterCommit(() => picks.close(token));
  return counts;
}
