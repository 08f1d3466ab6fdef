/*
 * Sets the movements of each bank statement against the account's 102 sub-account in the ledger.
 * An account gives two items, money in against debit and money out against credit, which go to the
 * shared comparison together. Before that, one check decides whether the account can be compared
 * at all, and its reason takes the place of the amounts that can't be used.
 */
import { CROSS_CHECK_CURRENCY } from '#shared/karsilastirma/kinds.ts';
import { missing } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type Hareket, para, type TurSonucu, turuKarsilastir, tutarOf } from './kind.ts';

export const ARALIK_KESISMIYOR = 'Ekstre ile muavinin tarih aralığı kesişmediği için karşılaştırılamadı.';

export interface EkstreHesabi {
  bankAccountId: string;
  etiket: string;
  paraBirimi: string;
  ledgerKodu: string | null;
  /** Another bank account's movements stand on the same sub-account. */
  ortakEsleme: boolean;
  kapsam: { baslangic: string; bitis: string } | null;
  /** Within the range, of which one of the books holds nothing; the totals of both leave them out. */
  eksikGunler: readonly Days[];
  ekstreSatir: number;
  /**
   * The names of this field and the next are put together from akis in FLOWS, so they have to
   * change together.
   */
  girisMinor: number;
  cikisMinor: number;
  ekstreKaynak: SourceRef;
  muavin: (Hareket & { kaynak: SourceRef }) | null;
  neden?: string | undefined;
}

export interface Ekstre102Girdisi {
  hesaplar: readonly EkstreHesabi[];
  muavinEtiketi: string | null;
}

const FLOWS = [
  { akis: 'giris', yon: 'borc', etiket: 'girişler ↔ 102 borç' },
  { akis: 'cikis', yon: 'alacak', etiket: 'çıkışlar ↔ 102 alacak' },
] as const;

/**
 * The first obstacle found is the one reported, so the order counts: an account in another
 * currency is told about its currency even if it has no sub-account mapped. Null means that it can
 * be compared.
 */
function whyNot({ neden, paraBirimi, ledgerKodu, ortakEsleme, muavin, kapsam }: EkstreHesabi): string | null {
  if (neden) return neden;
  if (paraBirimi !== CROSS_CHECK_CURRENCY)
    return `${paraBirimi} hesabının 102 muavini TL karşılığıyla tutulur; kur çevrimi yapılmadan karşılaştırılmadı.`;
  if (!ledgerKodu)
    return 'Bu banka hesabının muhasebedeki 102 alt hesabı eşlenmemiş; Karşılaştırmalar ekranında hesabı eşleyin.';
  if (ortakEsleme)
    return `${ledgerKodu} alt hesabı başka bir banka hesabıyla da eşlenmiş; hareketleri ayrılamadığı için karşılaştırılmadı.`;
  if (!muavin)
    return `Muavinde ${ledgerKodu} alt hesabının hareketi yok. Hesap planı değiştiyse Karşılaştırmalar ekranında yeni alt hesabı eşleyin; değişmediyse bankanın hareketleri işlenmemiştir.`;
  return kapsam ? null : ARALIK_KESISMIYOR;
}

function itemsOf(hesap: EkstreHesabi) {
  const { bankAccountId, kapsam, muavin, paraBirimi, ekstreKaynak } = hesap;
  const range = kapsam && `${formatDate(kapsam.baslangic)} – ${formatDate(kapsam.bitis)}`;
  const neden = whyNot(hesap);
  const left = hesap.eksikGunler.map(
    ({ startDate, endDate }) => `${formatDate(startDate)} – ${formatDate(endDate)}`,
  );
  const gap = left.length
    ? ` Ekstresi ya da muavini olmayan günler karşılaştırılmadı: ${left.join(', ')}.`
    : '';
  // Both sides are always figures, so an obstacle shows as an unknown amount and not as an item
  // that one book lacks. An unmapped lira account with a range still shows its statement total on
  // the left. The empty text is never used as a reason, since whyNot returns one whenever the
  // currency, the ledger or the range rules an amount out.
  return FLOWS.map(({ akis, yon, etiket }) => ({
    anahtar: `${bankAccountId}:${akis}`,
    etiket: `${hesap.etiket} · ${etiket}`,
    grup: bankAccountId,
    // Unsummed days are not zero, and dollars would be shown as lira.
    sol:
      range && paraBirimi === CROSS_CHECK_CURRENCY
        ? para(hesap[`${akis}Minor`], ekstreKaynak, `Ekstre satırları (${range}).`)
        : missing(neden ?? '', [ekstreKaynak], [], 'para'),
    sag:
      neden || !muavin
        ? missing(neden ?? '', [], ['102 muavin hareketi'], 'para')
        : para(tutarOf(muavin, yon), muavin.kaynak),
    not: range
      ? `Karşılaştırılan aralık ${range}; ${formatInteger(hesap.ekstreSatir)} ekstre satırı.${gap}`
      : undefined,
  }));
}

export const ekstre102Karsilastir = ({ hesaplar, muavinEtiketi }: Ekstre102Girdisi): TurSonucu =>
  turuKarsilastir('ekstre_102', {
    kalemler: hesaplar.flatMap(itemsOf),
    kaynakEtiketi: muavinEtiketi,
    bosNeden: 'Seçili dönemde yüklenmiş banka ekstresi yok.',
  });
