/*
 * Reduces the checks on a support file to one of five states. belirleDurum tests its inputs in a
 * fixed order and returns at the first hit, so the user sees the first thing that holds the file
 * back and not a list of them.
 */
import type { PozisyonUygunlugu } from './pozisyon.ts';

export const DD_DOSYA_DURUMLARI = [
  'hesaplanamiyor',
  'uygun_degil',
  'belge_bekliyor',
  'banka_teyidi_bekliyor',
  'on_degerlendirme',
] as const;
export type DdDosyaDurumu = (typeof DD_DOSYA_DURUMLARI)[number];

export const DD_DOSYA_DURUMU_ADLARI: Readonly<Record<DdDosyaDurumu, string>> = {
  hesaplanamiyor: 'Hesaplanamıyor',
  uygun_degil: 'Koşullara uymuyor',
  belge_bekliyor: 'Belge bekliyor',
  banka_teyidi_bekliyor: 'Banka teyidi bekliyor',
  on_degerlendirme: 'Ön değerlendirme tamam',
};

export interface DurumGirdisi {
  uygunluk: PozisyonUygunlugu;
  hesapEksikSayisi: number;
  kosulIhlaliSayisi?: number;
  eksikBelgeSayisi: number;
  limitTeyidiVar: boolean;
  limitTeyidiGuncel: boolean;
}

/** Where a file stands. The bank and the central bank settle the right and the amount. */
export function belirleDurum({
  uygunluk,
  hesapEksikSayisi,
  kosulIhlaliSayisi = 0,
  eksikBelgeSayisi,
  limitTeyidiVar,
  limitTeyidiGuncel,
}: DurumGirdisi): DdDosyaDurumu {
  // The order matters: with one missing figure and one broken condition the file is
  // hesaplanamiyor, not uygun_degil.
  if (uygunluk === 'hesaplanamiyor' || hesapEksikSayisi > 0) return 'hesaplanamiyor';
  if (uygunluk === 'uygun_degil' || kosulIhlaliSayisi > 0) return 'uygun_degil';
  if (eksikBelgeSayisi > 0) return 'belge_bekliyor';
  // A confirmation that is there but out of date counts like none at all.
  return limitTeyidiVar && limitTeyidiGuncel ? 'on_degerlendirme' : 'banka_teyidi_bekliyor';
}
