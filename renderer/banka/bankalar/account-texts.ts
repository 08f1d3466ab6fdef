/**
 * Builds the Turkish sentences that tell the user what closing or archiving an account or a bank
 * will do. The account text joins the quoted name, a fixed consequence for the status and a
 * sentence on linked records. Null links mean that the counts couldn't be read, which is told
 * apart from a count of zero.
 */
type Links = { ekstre: number; bakiye: number } | null;

export const accountName = (label: string): string => `Hesap “${label}”`;

function bagliKayitCumlesi(links: Links): string {
  if (!links) return 'Bu hesaba bağlı ekstre ve bakiye kayıtlarının sayısı okunamadı.';
  // Both counts must be zero for this sentence; with 3 ekstre and 0 bakiye the next one names both
  // figures.
  if (!links.ekstre && !links.bakiye) return 'Bu hesaba bağlı ekstre veya bakiye kaydı yok.';
  return `Bu hesaba bağlı ${links.ekstre} ekstre ve ${links.bakiye} bakiye kaydı var.`;
}

/**
 * Each text continues a sentence that begins with the account's name, hence the lower-case start.
 */
const CONSEQUENCES = {
  kapali:
    'kapatılacak. Kapalı hesap listede kalır ve yeni kayıtta seçilebilir; bakiyesi bugünden başlayarak 0 sayılır, önceki günlerin toplamında kalır. Kayıt silinmez.',
  arsiv:
    'arşive alınacak. Arşive alınan hesap seçicilerden kalkar ve bakiyesi hiçbir günün nakit toplamına girmez; kaydı, ekstreleri ve geçmişi silinmez, "Arşivdekileri göster" ile görülür ve yeniden etkinleştirilebilir.',
};

/** What closing or archiving an account means for what hangs on it; `links` is none when they couldn't be counted. */
export const hesapDurumAciklamasi = (
  label: string,
  status: keyof typeof CONSEQUENCES,
  links: Links,
): string => `${accountName(label)} ${CONSEQUENCES[status]} ${bagliKayitCumlesi(links)}`;

export const BANKA_ARSIV_ACIKLAMASI =
  'Banka bütün şirketlerin seçicilerinden kalkar. Hesap seçilmeden bu banka için girilmiş bakiyeler hiçbir günün nakit toplamına girmez; hesapların bakiyeleri toplamda kalır. Kayıt silinmez, yeniden etkinleştirilebilir.';

/** The bank is one record for all companies; `accounts` are those still open at it. */
export function bankaKapatmaAciklamasi(accounts: readonly { companyId: string }[]): string | undefined {
  // Without open accounts no balance changes, so there is nothing to explain.
  if (!accounts.length) return undefined;
  // A company can hold several accounts, so ids are counted once: accounts of A, A and B give 2
  // companies and 3 accounts.
  const companies = new Set(accounts.map(({ companyId }) => companyId)).size;
  return `Banka bütün şirketler için kapanır: ${companies} şirketin bu bankadaki ${accounts.length} açık hesabının bakiyesi bugünden başlayarak 0 sayılır. Bankadan yalnız bir şirket ayrıldıysa banka dosyasından onun hesabını kapatın.`;
}
