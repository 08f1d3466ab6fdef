import { formatDateTime } from '../text/dates.ts';
import { formatInteger } from '../text/display.ts';

/** The kinds of data of a period. The first three decide whether work can begin; the others only feed some checks. */
export const VERI_SAGLIGI_SUTUNLARI = ['mizan', 'defter', 'analiz', 'yevmiye', 'beyanname'] as const;
export type VeriSagligiSutunu = (typeof VERI_SAGLIGI_SUTUNLARI)[number];

export const VERI_SAGLIGI_SUTUN_ADLARI: Readonly<Record<VeriSagligiSutunu, string>> = {
  mizan: 'Mizan',
  defter: 'Defter kaydı',
  analiz: 'Analiz',
  yevmiye: 'Yevmiye',
  beyanname: 'Beyanname',
};

/** `bayat`: made from older data than there is now; `gerekmez`: a company with these books has no such data. */
export const HUCRE_DURUMLARI = ['var', 'yok', 'bayat', 'gerekmez'] as const;

export interface VeriHucresi {
  durum: (typeof HUCRE_DURUMLARI)[number];
  aciklama: string;
  /** The record on which the cell rests. */
  kunye?: string;
}

/** What is recorded for a period. */
export interface DonemVerisi {
  /** When the newest trial balance came. */
  mizanAt: string | null;
  /** The newest analysis, with the time of the trial balance from which it was made. */
  analiz: { runNo: number; at: string; mizanAt: string } | null;
  /** Why the trial balance lacks what was corrected in an earlier month since. */
  eskiMizan?: string | null;
  yevmiye: { voucherCount: number; at: string } | null;
  defterKaydi: number;
  /** When the single-entry books last changed, also by a cancelled entry. */
  defterAt: string | null;
  beyanname: number;
}

export interface DonemSagligi {
  hucreler: Record<VeriSagligiSutunu, VeriHucresi>;
  hazir: boolean;
  bayatHucre: number;
  /** 1 when something is missing without which work can't begin. */
  eksikVeri: number;
}

const GEREKMEZ = { durum: 'gerekmez' } as const;

function analysisCell(
  { analiz, mizanAt, defterAt, eskiMizan }: DonemVerisi,
  defterEsasli: boolean,
): VeriHucresi {
  if (!analiz) return { durum: 'yok', aciklama: 'Bu dönemin analizi yapılmamış.' };
  const kunye = `Sürüm ${analiz.runNo} · ${formatDateTime(analiz.at)}`;
  if (defterEsasli && defterAt !== null && analiz.at < defterAt)
    return { durum: 'bayat', aciklama: 'Analizden sonra defter kaydı ya da dönem özeti değişti.', kunye };
  if (!defterEsasli && mizanAt !== null && analiz.mizanAt < mizanAt)
    return { durum: 'bayat', aciklama: 'Analizden sonra daha yeni bir mizan geldi.', kunye };
  return eskiMizan
    ? { durum: 'bayat', aciklama: eskiMizan, kunye }
    : { durum: 'var', aciklama: 'Analiz güncel.', kunye };
}

/** `defterEsasli`: the company keeps single-entry books and so has no trial balance. */
export function donemSagligi(veri: DonemVerisi, defterEsasli: boolean): DonemSagligi {
  const { mizanAt, yevmiye, defterKaydi, beyanname } = veri;
  const present = (is: boolean, there: string, missing: string, kunye?: string): VeriHucresi =>
    is ? { durum: 'var', aciklama: there, kunye } : { durum: 'yok', aciklama: missing };
  const hucreler = {
    mizan: defterEsasli
      ? { ...GEREKMEZ, aciklama: 'Bilanço esasına göre defter tutmayan şirketin mizanı olmaz.' }
      : present(
          mizanAt !== null,
          'Mizan yüklü.',
          'Bu dönemin mizanı yok.',
          mizanAt ? formatDateTime(mizanAt) : '',
        ),
    defter: defterEsasli
      ? present(
          defterKaydi > 0,
          'Defter kaydı var.',
          'Bu dönemin defter kaydı yok.',
          `${formatInteger(defterKaydi)} kayıt`,
        )
      : { ...GEREKMEZ, aciklama: 'Bilanço esasındaki şirkette mizan yeterlidir.' },
    analiz: analysisCell(veri, defterEsasli),
    yevmiye: present(
      yevmiye !== null,
      'Yevmiye kayıtları aktarılmış.',
      'Yevmiye aktarılmamış; fiş düzeyindeki kontroller yapılamaz.',
      yevmiye ? `${formatInteger(yevmiye.voucherCount)} fiş · ${formatDateTime(yevmiye.at)}` : '',
    ),
    beyanname: present(
      beyanname > 0,
      'Beyanname kaydı var.',
      'Beyanname kaydı yok; beyan karşılaştırmaları yapılamaz.',
      `${formatInteger(beyanname)} beyanname`,
    ),
  } satisfies Record<VeriSagligiSutunu, VeriHucresi>;

  const needed = [hucreler.mizan, hucreler.defter, hucreler.analiz];
  return {
    hucreler,
    hazir: needed.every(({ durum }) => durum === 'var' || durum === 'gerekmez'),
    bayatHucre: Object.values(hucreler).filter(({ durum }) => durum === 'bayat').length,
    eksikVeri: needed.some(({ durum }) => durum === 'yok') ? 1 : 0,
  };
}

interface SaglikSayilari {
  donem: number;
  hazir: number;
  bayat: number;
  eksik: number;
}

export function ozetCumlesi({ donem, hazir, bayat, eksik }: SaglikSayilari): string {
  if (!donem) return 'Bu şirkette henüz dönem yok; önce bir dönem açın.';
  const parts = [
    `${formatInteger(donem)} dönemden ${formatInteger(hazir)} tanesi hazır`,
    bayat && `${formatInteger(bayat)} hücredeki analiz eski`,
    eksik && `${formatInteger(eksik)} dönemde zorunlu veri (mizan, analiz ya da defter kaydı) eksik`,
  ];
  return `${parts.filter(Boolean).join('; ')}.`;
}
