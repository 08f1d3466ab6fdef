// The download of all rulings on some laws for a period: what is kept of it and how it is told.
import { addMonths, monthOf, monthRange } from '../../dates/months.ts';
import { defined } from '../../money/defined.ts';

/**
 * 60,000 ms divided by the 1500 ms between pages gives the 40 requests a minute. Both waiting
 * times are also passed on with the state that ozelgeTamDurumu returns.
 */
export const OZELGE_TAM = defined(
  { sayfaBeklemeMs: 1500, ayBeklemeMs: 4000, enCokSayfa: 1000, enCokKayit: 40_000 },
  'Program yöntemi: sunucuya dakikada en çok 40 istek; listenin tamamı 2026 ortasında 370 sayfaydı.',
  '2026-01-01',
);

/**
 * Only these are stored. "yarida" and "yok" are worked out when the state is asked for.
 */
export const OZELGE_TAM_DURUMLARI = ['calisiyor', 'tamamlandi', 'iptal', 'hata'] as const;

/** "yarida": it was running when the program ended. */
export const MEVZUAT_OZELGE_TAM_DURUM_ADLARI: Readonly<Record<OzelgeTamDurumu['durum'], string>> = {
  yok: 'Başlamadı',
  calisiyor: 'İndiriliyor',
  yarida: 'Yarıda kaldı',
  tamamlandi: 'Tamamlandı',
  hata: 'Hata',
  iptal: 'Durduruldu',
};

export interface OzelgeTamKaydi {
  id: string;
  durum: (typeof OZELGE_TAM_DURUMLARI)[number];
  kanunNolari: string[];
  baslangic: string;
  bitis: string;
  /** The next page to read; none before the first one is stored. */
  sayfa: number | null;
  toplamSayfa: number | null;
  suankiAy: string | null;
  sonTamamlananAy: string | null;
  okunanSayfa: number;
  okunan: number;
  yeni: number;
  degismeyen: number;
  atlanan: number;
  baslama: string;
  guncelleme: string;
  ileti: string;
  /** Whether the server gives only the rulings asked for; the page numbers rest on it. */
  sunucuSuzgeci: boolean | null;
  /**
   * Once set, the download can't be resumed, whatever its state.
   */
  sinirAsildi: boolean;
}

type Sayac = Pick<
  OzelgeTamKaydi,
  | 'kanunNolari'
  | 'suankiAy'
  | 'sonTamamlananAy'
  | 'okunanSayfa'
  | 'toplamSayfa'
  | 'okunan'
  | 'yeni'
  | 'degismeyen'
  | 'atlanan'
>;

export interface OzelgeTamDurumu extends Sayac {
  /** "yarida": it was running when the program ended. */
  durum: OzelgeTamKaydi['durum'] | 'yarida' | 'yok';
  baslangic: string | null;
  bitis: string | null;
  baslama: string | null;
  guncelleme: string | null;
  yuzde: number | null;
  ileti: string;
  surdurulebilir: boolean;
  agAcik: boolean;
  sayfaBeklemeMs: number;
  ayBeklemeMs: number;
}

export const AG_KAPALI_ILETISI =
  'Dış bağlantı bu oturumda kapalı; özelge indirilemez. Yerel arşiv çevrimdışı kullanılabilir.';
const NEVER =
  'Henüz özelge tam indirmesi yapılmadı. Kanun numarası ve tarih aralığı seçip başlatın; indirme ay ay, sunucuya nazik biçimde ilerler ve istediğiniz an durdurulabilir.';

/**
 * Spreading copies only the reference to `kanunNolari`, so all states without a record share this
 * one array; it must not be changed in place.
 */
const EMPTY: Sayac = {
  kanunNolari: [],
  suankiAy: null,
  sonTamamlananAy: null,
  toplamSayfa: null,
  okunanSayfa: 0,
  okunan: 0,
  yeni: 0,
  degismeyen: 0,
  atlanan: 0,
};

export function ozelgeTamDurumu(
  kayit: OzelgeTamKaydi | null,
  { aktif, agAcik }: { aktif: boolean; agAcik: boolean },
): OzelgeTamDurumu {
  const { sayfaBeklemeMs, ayBeklemeMs } = OZELGE_TAM.value;
  const rest = { agAcik, sayfaBeklemeMs, ayBeklemeMs };
  if (!kayit)
    return {
      ...EMPTY,
      ...rest,
      durum: 'yok',
      surdurulebilir: false,
      yuzde: null,
      baslangic: null,
      bitis: null,
      baslama: null,
      guncelleme: null,
      ileti: agAcik ? NEVER : AG_KAPALI_ILETISI,
    };
  // What is not taken out here goes into the result by `told`. A new field of the record therefore
  // reaches the callers unless it is named here as well.
  const { id: _, sayfa, sunucuSuzgeci: __, sinirAsildi, ...told } = kayit;
  // A record still says "calisiyor" when the program ended during a run; without `aktif` it would
  // seem to run forever. The message and the resumability below rest on this corrected state, and
  // `durum` must follow `...told` to replace the stored one.
  const durum = kayit.durum === 'calisiyor' && !aktif ? 'yarida' : kayit.durum;
  return {
    ...told,
    ...rest,
    durum,
    yuzde: yuzdeOf(kayit),
    ileti: durum === 'yarida' ? yaridaIletisi(kayit) : kayit.ileti,
    surdurulebilir: ['yarida', 'iptal', 'hata'].includes(durum) && sayfa !== null && !sinirAsildi,
  };
}

const MOST_UNFINISHED = 99;

/** How far through the months of the range it is. */
function yuzdeOf({ durum, sayfa, suankiAy, baslangic, bitis }: OzelgeTamKaydi): number | null {
  if (durum === 'tamamlandi') return 100;
  if (!suankiAy) return sayfa === null ? null : 0;
  const months = monthRange(monthOf(baslangic), monthOf(bitis));
  // In a range of twelve months the third has index 2: 200 / 12 rounds to 17. A month outside the
  // range counts as 0.
  const share = (100 * Math.max(0, months.indexOf(suankiAy))) / Math.max(1, months.length);
  // From 200 months on, the last month would round to 100 (99.5), which is kept for a finished
  // download.
  return Math.min(MOST_UNFINISHED, Math.round(share));
}

const yaridaIletisi = ({ sonTamamlananAy, suankiAy }: OzelgeTamKaydi): string =>
  `İndirme yarıda kaldı (uygulama kapanmış ya da iş kesilmiş olabilir). ${sonTamamlananAy ? `Son tamamlanan ay: ${sonTamamlananAy}. ` : ''}“Kaldığı yerden sürdür” ile ${suankiAy ?? 'kaldığı ay'}dan devam edebilirsiniz; kaydedilen özelgeler korunur.`;

/** Where the download stands after a page whose newest ruling is of that date. */
export function ayIlerlemesi(
  { baslangic, bitis, suankiAy, sonTamamlananAy }: OzelgeTamKaydi,
  newest: string | null,
): Pick<OzelgeTamKaydi, 'suankiAy' | 'sonTamamlananAy'> {
  const [first, last] = [monthOf(baslangic), monthOf(bitis)];
  if (!newest) return { suankiAy: suankiAy ?? first, sonTamamlananAy };
  // The middle of the three sorted months keeps the newest one within the range: for January to
  // March, a ruling of May gives March. This relies on months whose order as text is their order
  // in time.
  const [, month = first] = [first, monthOf(newest), last].sort();
  // The newest ruling's month may go on with the next page, so only the month before it counts as
  // complete; in the first month there is none.
  const before = month > first ? addMonths(month, -1) : null;
  // The completed month never moves back, even when a page brings older rulings.
  const later = before && (!sonTamamlananAy || before > sonTamamlananAy) ? before : sonTamamlananAy;
  return { suankiAy: month, sonTamamlananAy: later };
}
