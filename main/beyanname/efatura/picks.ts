/*
 * Holds invoices that were read from XML files in memory, under a token, until their user saves or
 * abandons them. `openPick` gives each invoice a key and a direction, marks duplicates, stores the
 * selection and returns a sorted preview that may be shorter than the selection. Saving later
 * fetches the items with the same token and has them checked for duplicates again. A selection
 * belongs to one user and one company, and it ends by age, by the number of open selections or by
 * being closed.
 */
import { type InvoiceDirection, ublYonBelirle } from '#shared/beyanname/efatura/invoice.ts';
import { EFATURA_XML_LIMITLERI } from '#shared/beyanname/efatura/limits.ts';
import type { EfaturaSecimi } from '#shared/contracts/beyanname/efatura-xml.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReadInvoices } from '#workers/parse/ubl/read-files.ts';
import type { Db } from '../../db/connection.ts';
import { newId } from '../../db/ids.ts';
import { findActiveEinvoicesByEttn } from '../../db/stores/beyanname/einvoices.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';

const { oturumSiniri, oturumMs, onizlemeSatir } = EFATURA_XML_LIMITLERI.value;

/**
 * `anahtar` is the item's position among the invoices as read. `yon` is null as long as the
 * parties don't tell whether it is a sale or a purchase.
 */
export type PickItem = ReadInvoices['faturalar'][number] & { anahtar: number; yon: InvoiceDirection | null };

interface Pick {
  userId: string;
  companyId: string;
  kalemler: readonly PickItem[];
  olusturuldu: number;
}

/** The invoices that were read and wait in memory until their user saves them. */
export class InvoicePicks {
  /**
   * A Map keeps the order of insertion, so a walk through it meets the oldest selection first.
   * `#dropEnded` relies on that.
   */
  readonly #byToken = new Map<string, Pick>();

  open(ctx: HandlerContext, companyId: string, kalemler: readonly PickItem[]): string {
    const token = newId();
    this.#byToken.set(token, {
      userId: ctx.requireUser().id,
      companyId,
      kalemler,
      olusturuldu: ctx.nowDate.getTime(),
    });
    // Runs after the new entry is in, so that it counts towards the limit. It stands last in the
    // Map and older ones make room for it.
    this.#dropEnded(ctx);
    return token;
  }

  /**
   * Leaves the selection open, so a save that fails can be tried again with the same token.
   */
  require(
    ctx: HandlerContext,
    { token, companyId }: { token: string; companyId: string },
  ): readonly PickItem[] {
    // Old selections go before the lookup, otherwise a token past its time would still work until
    // someone opened another.
    this.#dropEnded(ctx);
    const pick = this.#byToken.get(token);
    // An unknown token and one of another user give the same answer, as a missing pick has an
    // undefined `userId`.
    if (pick?.userId !== ctx.requireUser().id)
      throw new ZvError('BULUNAMADI', 'XML dosyası seçimi oturumu sona erdi. Dosyaları yeniden seçin.');
    if (pick.companyId !== companyId)
      throw new ZvError('DOGRULAMA', 'Dosyalar başka bir şirket için seçilmiş. Dosyaları yeniden seçin.');
    return pick.kalemler;
  }

  close(token: string): void {
    this.#byToken.delete(token);
  }

  /** The oldest go first. */
  #dropEnded({ nowDate }: HandlerContext): void {
    // The size is read anew for each entry, so removal for lack of room stops once the limit is
    // met; with one too many, just the first goes. The rest are then judged by age alone. Deleting
    // while walking a Map is allowed.
    for (const [token, { olusturuldu }] of this.#byToken)
      if (this.#byToken.size > oturumSiniri || nowDate.getTime() - olusturuldu > oturumMs) this.close(token);
  }
}

/** The items, each with why it is a duplicate when it is one. */
export function withDuplicates(db: Db, companyId: string, items: readonly PickItem[]) {
  // One query for the whole selection instead of one per invoice.
  const stored = findActiveEinvoicesByEttn(
    db,
    companyId,
    items.map(({ fatura }) => fatura.ettn),
  );
  const firstFiles = new Map<string, string>();
  // Remembers what it has seen, so it must be called once per item and in order: the first file
  // with an ETTN is recorded and later ones refer to it. A repeated file is told about the first
  // file even if the company has the invoice already.
  const reasonOf = ({ dosya, fatura: { ettn } }: PickItem): string | null => {
    const first = firstFiles.get(ettn);
    if (first) return `Aynı ETTN bu seçimde ilk olarak ${first} dosyasında var.`;
    firstFiles.set(ettn, dosya);
    const same = stored.get(ettn);
    return same ? `Bu ETTN şirkette zaten kayıtlı (${same.invoiceNo}, ${same.sourceFileName}).` : null;
  };
  return items.map((item) => ({ ...item, mukerrerNedeni: reasonOf(item) }));
}
type JudgedItem = ReturnType<typeof withDuplicates>[number];

/**
 * For a sale the other party is the buyer, for a purchase the seller. With no direction both are
 * named as “seller → buyer”, each by name, else by tax number, else by a dash.
 */
function saticiAlici({ yon, fatura: { satici, alici } }: PickItem) {
  const other = yon && { satis: alici, alis: satici }[yon];
  if (other) return { karsiVkn: other.kimlikNo, karsiUnvan: other.unvan };
  return {
    karsiVkn: null,
    karsiUnvan: [satici, alici].map(({ unvan, kimlikNo }) => unvan ?? kimlikNo ?? '-').join(' → '),
  };
}

const onizlemeSatiri = (item: JudgedItem): EfaturaSecimi['faturalar'][number] => ({
  ...item.fatura,
  ...item,
  ...saticiAlici(item),
  tarih: item.fatura.duzenlemeTarihi,
  durum: item.mukerrerNedeni ? 'mukerrer' : 'yeni',
});

/** What needs a decision comes first, what won't be saved last. */
function importanceOf({ mukerrerNedeni, yon, fatura }: JudgedItem): number {
  // The order is 0 for no direction, 1 for invoices to be checked, 2 for the rest and 3 for
  // duplicates. A duplicate without a direction is still last, because no decision about it is
  // needed.
  if (mukerrerNedeni) return 3;
  if (!yon) return 0;
  return fatura.dogrulanmali ? 1 : 2;
}

const dayOf = ({ fatura }: JudgedItem) => Date.parse(fatura.duzenlemeTarihi);

export function openPick(
  picks: InvoicePicks,
  ctx: HandlerContext,
  companyId: string,
  { dosyaSayisi, faturalar, hatalar }: ReadInvoices,
): EfaturaSecimi {
  // Spaces in the stored tax number are dropped before it is compared with those in the invoices.
  const sirketKimlikNo = getCompany(ctx.db, companyId)?.taxNo?.replace(/\s/g, '') || null;
  // The key is given before sorting, so a decision made on the sorted preview still reaches the
  // right invoice.
  const read = faturalar.map((item, anahtar) => ({
    ...item,
    anahtar,
    yon: ublYonBelirle(item.fatura, sirketKimlikNo),
  }));
  const items = withDuplicates(ctx.db, companyId, read);
  const fresh = items.filter(({ mukerrerNedeni }) => !mukerrerNedeni);
  // Equal importance goes by date, the earliest first. The cut affects only the preview;
  // `gizlenen` tells how many are left out.
  const shown = items
    .toSorted((a, b) => importanceOf(a) - importanceOf(b) || dayOf(a) - dayOf(b))
    .slice(0, onizlemeSatir);
  // Stores `read`, without the verdicts on duplicates, because these may be out of date by the
  // time of saving. The whole selection is kept, including what the preview hides.
  return {
    status: 'ok',
    token: picks.open(ctx, companyId, read),
    sirketKimlikNo,
    ozet: {
      dosyaSayisi,
      faturaSayisi: items.length,
      yeni: fresh.length,
      mukerrer: items.length - fresh.length,
      hatali: hatalar.length,
      dogrulanmali: fresh.filter(({ fatura }) => fatura.dogrulanmali).length,
      yonBelirsiz: fresh.filter(({ yon }) => !yon).length,
    },
    faturalar: shown.map(onizlemeSatiri),
    gizlenen: items.length - shown.length,
    hatalar,
  };
}
