import {
  EFATURA_XML_YON_ADLARI,
  EFATURA_XML_YONLERI,
  type InvoiceDirection,
  type UblBulgu,
} from '#shared/beyanname/efatura/invoice.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';

export const DIRECTION_OPTIONS = EFATURA_XML_YONLERI.map((value) => ({
  value,
  label: EFATURA_XML_YON_ADLARI[value],
}));

export const directionOf = (chosen: unknown) => EFATURA_XML_YONLERI.find((known) => known === chosen);

/** Who returns goods writes the invoice: a customer's counts among the purchases, though a sale is returned. */
export const directionText = ({ yon, iade }: { yon: InvoiceDirection; iade: boolean }): string => {
  if (!iade) return EFATURA_XML_YON_ADLARI[yon];
  return yon === 'alis' ? 'Satıştan iade' : 'Alıştan iade';
};

/** The codes of e-invoices in words; the lists grow, so that a new code stands as it is. */
const PROFILE_AND_TYPE_NAMES: Readonly<Record<string, string>> = {
  TEMELFATURA: 'Temel fatura',
  TICARIFATURA: 'Ticari fatura',
  EARSIVFATURA: 'e-Arşiv fatura',
  IHRACAT: 'İhracat',
  YOLCUBERABERFATURA: 'Yolcu beraberi fatura',
  OZELFATURA: 'Özel fatura',
  KAMU: 'Kamu',
  ENERJI: 'Enerji',
  YATIRIMTESVIK: 'Yatırım teşvik',
  SATIS: 'Satış',
  IADE: 'İade',
  TEVKIFAT: 'Tevkifatlı',
  TEVKIFATIADE: 'Tevkifatlı iade',
  ISTISNA: 'İstisna',
  OZELMATRAH: 'Özel matrah',
  IHRACKAYITLI: 'İhraç kayıtlı',
  SGK: 'SGK',
  KOMISYONCU: 'Komisyoncu',
  KONAKLAMAVERGISI: 'Konaklama vergisi',
};

export const typeText = ({ profil, tip }: { profil: string | null; tip: string | null }): string =>
  [profil, tip].flatMap((code) => (code ? (PROFILE_AND_TYPE_NAMES[code] ?? code) : [])).join(' · ') ||
  EMPTY_VALUE;

/** A rate as invoices write it: "18.00". */
export const rateText = (rate: string | null): string | null =>
  rate && `%${rate.replace(/\.0+$/, '').replace('.', ',')}`;

export const findingText = ({ farkMinor, ileti }: UblBulgu, currency: string): string =>
  farkMinor === null ? ileti : `fark ${formatMoneyMinor(farkMinor, currency)}. ${ileti}`;
