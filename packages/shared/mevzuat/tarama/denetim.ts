// The daily look at the sources: its setting and what it leaves behind.
import { localDateIso } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import { GAZETE_OGE_TUR_ADLARI, type GazeteOgeTuru } from '../gazete/belge/turler.ts';

export const MEVZUAT_DENETIM_KIPLERI = ['kapali', 'sabah'] as const;
export type DenetimKipi = (typeof MEVZUAT_DENETIM_KIPLERI)[number];

export const MEVZUAT_DENETIM_KIP_ADLARI: Readonly<Record<DenetimKipi, string>> = {
  kapali: 'Kapalı',
  sabah: 'Her sabah',
};

/** Local time of day, "08:30". */
export const SAAT_DESENI = /^(?:[01]\d|2[0-3]):[0-5]\d$/;

export interface DenetimAyari {
  kip: DenetimKipi;
  saat: string;
}

/** By then the day's issue is out. */
export const MEVZUAT_DENETIM_VARSAYILAN: DenetimAyari = { kip: 'sabah', saat: '08:30' };

export const MEVZUAT_DENETIM_DURUM_ADLARI = {
  yeni_sayi: 'Yeni sayı',
  degisti: 'Fihrist değişti',
  degismedi: 'Değişiklik yok',
  henuz_yok: 'Bugünün sayısı henüz yok',
  hata: 'Okunamadı',
  ag_kapali: 'Dış bağlantı kapalı',
} as const;
export type DenetimDurumKodu = keyof typeof MEVZUAT_DENETIM_DURUM_ADLARI;

/** How a look at the Official Gazette ended. */
export interface DenetimSonucu {
  durum: DenetimDurumKodu;
  ileti: string;
  tarih: string | null;
  sayi: number | null;
  ogeSayisi: number | null;
}

/** The last look; after a failure it still tells of the issue that was read before. */
export interface DenetimDurumu extends DenetimSonucu {
  zaman: string;
  /** When a day's own issue was last read. */
  basariliZaman: string | null;
}

export interface GazeteAdimi {
  durum: 'tamam' | 'atlandi' | 'hata';
  ileti: string;
  tarih: string | null;
  sayi: number | null;
  ogeSayisi: number | null;
}

export interface OzelgeAdimi {
  durum: 'tamam' | 'kismen' | 'atlandi' | 'hata';
  ileti: string;
  kanunSayisi: number;
  yeni: number;
}

export const TARAMA_DURUMLARI = ['yok', 'basarili', 'kismen', 'hata', 'ag_kapali'] as const;

export const MEVZUAT_TARAMA_DURUM_ADLARI: Readonly<Record<(typeof TARAMA_DURUMLARI)[number], string>> = {
  yok: 'Taranmadı',
  basarili: 'Tarandı',
  kismen: 'Eksik kaldı',
  hata: 'Başarısız',
  ag_kapali: 'Dış bağlantı kapalı',
};

/** Between these days a scan stopped at its limit. */
export interface OzelgeBoslugu {
  /** Up to this day the archive is complete. */
  tamTarih: string;
  sonTarih: string;
}

export interface TaramaDurumu {
  durum: (typeof TARAMA_DURUMLARI)[number];
  ileti: string;
  zaman: string | null;
  /** When a scan last completed everything; until the day has one, the program scans again. */
  basariliZaman: string | null;
  ozelgeDenemeZamani: string | null;
  /** Set while rulings may be missing, until a download covers the days between. */
  ozelgeBoslugu: OzelgeBoslugu | null;
  /** Up to this identifier scans have seen the authority's list; rulings appear there months after their dates. */
  ozelgeSonKimlik: number | null;
  gazete: GazeteAdimi;
  ozelge: OzelgeAdimi;
  /** Headings of the day that may concern a followed text. */
  eslesen: number;
}

/** A ruling that a scan found on a law whose rulings were known. */
export interface YeniOzelgeKaydi {
  /** The day of the scan. */
  tarama: string;
  belgeId: string;
  baslik: string;
  kanunNo: string;
  ozelgeNo: string | null;
  ozelgeTarihi: string | null;
}

export const TARAMA = defined(
  { ozelgeYenidenDenemeDakika: 60, ozelgeEnCokSayfa: 10, yeniOzelgeKayitSiniri: 200 },
  'Program yöntemi: izlenen kanunlar için günde birkaç özelge yayımlanır; on sayfa beş yüz özelgedir.',
  '2026-01-01',
);

/** Whether the program should scan by itself: once a day, from the set time on. */
export function denetimZamaniGeldiMi(
  now: Date,
  { kip, saat }: DenetimAyari,
  { basariliZaman }: Pick<TaramaDurumu, 'basariliZaman'>,
): boolean {
  const clock = now.toTimeString().slice(0, 'hh:mm'.length);
  if (kip !== 'sabah' || clock < saat) return false;
  return !basariliZaman || localDateIso(new Date(basariliZaman)) !== localDateIso(now);
}

/** "12 başlık (2 Yönetmelik, 10 İlan)" */
export function ozetMetni({ ogeler }: { ogeler: readonly { tur: GazeteOgeTuru }[] }): string {
  const parts = [...Map.groupBy(ogeler, ({ tur }) => tur)].map(
    ([tur, { length }]) => `${length} ${GAZETE_OGE_TUR_ADLARI[tur]}`,
  );
  return `${ogeler.length} başlık (${parts.join(', ')})`;
}
