import type { Place } from '../page/open-screen.ts';
export type OzetHedefi = Place;

export interface OzetMaddesi {
  metin: string;
  hedef?: OzetHedefi;
  /** Stands smaller below the text. */
  not?: string;
  testId?: string;
  /** Marks on the item's element: attribute name and value. */
  veri?: Readonly<Record<string, string>>;
}

/** The most important first. */
export const OZET_ONEMLERI = ['kritik', 'yuksek', 'orta', 'dusuk', 'bilgi'] as const;
export type OzetOnemi = (typeof OZET_ONEMLERI)[number];

export interface OzetDikkati extends OzetMaddesi {
  onem: OzetOnemi;
}

/** Two figures that contradict each other. */
export interface KritikMadde {
  baslik: string;
  fark: string | null;
  neden: string;
  /** Where to look. */
  yer: { etiket: string } & Partial<OzetHedefi>;
  kapsam?: string;
  kod?: string;
}

export interface OzetRozeti {
  metin: string;
  testId?: string;
  ipucu?: string;
}

/** What a screen tells about itself in the strip below its title. */
export interface OzetGirdisi {
  /** What is happening. */
  neOluyor: readonly (string | OzetMaddesi)[];
  /** What to watch. */
  dikkat?: readonly OzetDikkati[];
  /** What awaits the user. */
  bekliyor?: readonly (string | OzetMaddesi)[];
  kritik?: readonly KritikMadde[];
  /** Further contradictions that don't fit, and where they are listed. */
  kritikFazla?: { sayi: number; hedef: OzetHedefi };
  /** The contradictions couldn't be looked for. */
  kritikUyari?: string;
  /** What the screen still waits for may add findings. */
  gecikti?: boolean;
  ayrinti?: readonly string[];
  ayrintiDikkat?: readonly OzetDikkati[];
  ayrintiBekliyor?: readonly (string | OzetMaddesi)[];
  rozetler?: readonly OzetRozeti[];
  kapsam?: readonly string[];
  bilgi?: readonly string[];
  /** Marks on the strip's element. */
  veri?: Readonly<Record<string, string>>;
  kapsamTestKimligi?: string;
  eskiTestKimligi?: string;
  kompakt?: boolean;
  /** It tells all that concerns the screen: the evaluation of a wider area adds no findings to it. */
  tam?: boolean;
}

export type OzetBasligi = 'neOluyor' | 'dikkat' | 'bekliyor';

/** What the strip draws. */
export interface NormalOzet {
  kritik: readonly KritikMadde[];
  kritikFazla: OzetGirdisi['kritikFazla'] | null;
  kritikUyari: string | null;
  neOluyor: readonly OzetMaddesi[];
  dikkat: readonly OzetDikkati[];
  bekliyor: readonly OzetMaddesi[];
  /** Texts for which the sections have no room. */
  tasan: readonly string[];
  rozetler: readonly OzetRozeti[];
  kapsam: readonly string[];
  bilgi: readonly string[];
  ayrintiDikkat: readonly OzetDikkati[];
  ayrintiBekliyor: readonly OzetMaddesi[];
  bosBasliklar: readonly OzetBasligi[];
}

const OZET_MADDE_SINIRI = 3;

export const OZET_BOS_METINLER = {
  neOluyor: 'Bu ekran için henüz bir özet yok.',
  dikkat: 'Dikkat isteyen bir konu yok.',
  dikkatKritikVar: 'Önce yukarıdaki kritik tutarsızlıklara bakın.',
  dikkatOkunamadi: 'Kritik kontroller okunamadı; dikkat isteyen bir konu olabilir.',
  dikkatGecikti: 'Değerlendirme henüz hazır değil; dikkat isteyen bir konu olabilir.',
  bekliyor: 'Sizi bekleyen bir işlem yok.',
} as const;

export const maddeOf = (madde: string | OzetMaddesi): OzetMaddesi =>
  typeof madde === 'string' ? { metin: madde } : madde;
/** Each text once: two records may be said in the same words. */
const temiz = <M extends OzetMaddesi>(maddeler: readonly M[], gosterilen: readonly M[] = []): M[] => {
  const metinler = new Set(gosterilen.map(({ metin }) => metin));
  return maddeler.filter(({ metin }) => {
    if (!metin.trim() || metinler.has(metin)) return false;
    metinler.add(metin);
    return true;
  });
};
const doluMetinler = (metinler: readonly string[]): string[] =>
  metinler.map((metin) => metin.trim()).filter(Boolean);
const onemSirasi = ({ onem }: OzetDikkati): number => OZET_ONEMLERI.indexOf(onem);
export const onemeGore = (maddeler: readonly OzetDikkati[]): OzetDikkati[] =>
  [...maddeler].sort((a, b) => onemSirasi(a) - onemSirasi(b));

/** Brings a summary into the form in which every section has something to say and none too much. */
export function normalizeOzet(girdi: OzetGirdisi): NormalOzet {
  const { kritikFazla = null, kritikUyari = null, ayrinti = [], bekliyor = [] } = girdi;
  const kritik = (girdi.kritik ?? []).filter(({ baslik, neden }) => baslik.trim() || neden.trim());
  const tasan = [...ayrinti];
  const bosBasliklar: OzetBasligi[] = [];
  const sigdir = <M extends OzetMaddesi>(baslik: OzetBasligi, maddeler: readonly M[], bos: M): M[] => {
    const dolu = temiz(maddeler);
    tasan.push(...dolu.slice(OZET_MADDE_SINIRI).map(({ metin }) => metin));
    if (dolu.length) return dolu.slice(0, OZET_MADDE_SINIRI);
    bosBasliklar.push(baslik);
    return [bos];
  };
  const bosDikkat = kritik.length
    ? 'dikkatKritikVar'
    : kritikUyari
      ? 'dikkatOkunamadi'
      : girdi.gecikti
        ? 'dikkatGecikti'
        : 'dikkat';
  const neOluyor = sigdir('neOluyor', girdi.neOluyor.map(maddeOf), { metin: OZET_BOS_METINLER.neOluyor });
  const dikkat = sigdir('dikkat', onemeGore(girdi.dikkat ?? []), {
    metin: OZET_BOS_METINLER[bosDikkat],
    onem: 'bilgi',
  });
  const bekleyen = sigdir('bekliyor', bekliyor.map(maddeOf), { metin: OZET_BOS_METINLER.bekliyor });
  return {
    kritik,
    kritikFazla,
    kritikUyari,
    neOluyor,
    dikkat,
    bekliyor: bekleyen,
    tasan: doluMetinler(tasan),
    rozetler: girdi.rozetler ?? [],
    kapsam: girdi.kapsam ?? [],
    bilgi: [...new Set(doluMetinler(girdi.bilgi ?? []))],
    ayrintiDikkat: temiz(girdi.ayrintiDikkat ?? [], dikkat),
    ayrintiBekliyor: temiz((girdi.ayrintiBekliyor ?? []).map(maddeOf), bekleyen),
    bosBasliklar,
  };
}
