import type { SummaryTarget } from '../rapor/degerlendirme/summary.ts';
import { DOVIZ_DONUSUM_ROUTE } from '../tesvik/doviz/yerler.ts';
import { GIRIS_PATHS } from '../tesvik/girisim/targets.ts';
import { GUMRUK_PATH } from '../tesvik/istisna/catalogue.ts';
import { TEKNOKENT_PATHS } from '../tesvik/teknokent/records.ts';

interface SummaryScreen {
  /** Of the menu. */
  group: string;
  title: string;
  path: string;
  /** Address values that open the right view of the screen. */
  search?: Readonly<Record<string, string>>;
  /** The screen shows the result of one analysis run. */
  runScoped: boolean;
}

const ANALIZ = { group: 'Analiz', runScoped: true } as const;
const UYUM = { group: 'Risk ve Uyum', runScoped: false } as const;
const MEVZUAT = { group: 'Mevzuat', runScoped: false } as const;
const BANKA = { group: 'Banka', runScoped: false } as const;
const NAKIT = { group: 'Nakit ve ödemeler', runScoped: false } as const;
const TESVIK = { group: 'Teşvik ve Destek', runScoped: false } as const;
const VERI = { group: 'Veri', runScoped: false } as const;

const ORANLAR = { ...ANALIZ, title: 'Oranlar ve Yorumlar', path: '/analiz/oranlar' } as const;
const RISK = { ...UYUM, runScoped: true, title: 'Risk Kuralları', path: '/analiz/risk-kurallari' } as const;

/** The screens to which a finding, a glance card or a plan step of a summary leads. */
export const OZET_SCREENS = {
  'veri-merkezi': { ...VERI, title: 'Veri Sağlığı', path: '/veri/saglik' },
  tablolar: { ...ANALIZ, title: 'Bilanço, Gelir ve Nakit Akım', path: '/analiz/mali-tablolar' },
  oranlar: ORANLAR,
  'oranlar-ek': { ...ORANLAR, search: { gorunum: 'ek' } },
  sektor: { ...ORANLAR, search: { gorunum: 'sektor' } },
  saglik: { ...ANALIZ, title: 'Sağlık ve Güven Skoru', path: '/analiz/saglik-skoru' },
  degerlendirme: {
    ...ANALIZ,
    title: 'Genel Özet > Değerlendirme',
    path: '/analiz/genel-ozet',
    search: { sekme: 'degerlendirme' },
  },
  karsilastirma: { ...ANALIZ, title: 'Dönem Karşılaştırma', path: '/analiz/donem-karsilastirma' },
  stres: { ...ANALIZ, title: 'Stres Testleri', path: '/analiz/stres-testleri' },
  risk: RISK,
  mutabakat: { ...RISK, search: { sekme: 'mutabakat' } },
  uyum: { ...UYUM, title: 'Uyum Testleri', path: '/uyum/uyum-testleri' },
  vergi: { ...UYUM, title: 'Denetim riski (inceleme göstergeleri)', path: '/uyum/denetim-riski' },
  'yasal-parametreler': { ...MEVZUAT, title: 'Parametreler', path: '/uyum/yasal-parametreler' },
  capraz: { ...VERI, title: 'Kaynaklar', path: '/veri/kaynaklar' },
  limit: { ...BANKA, title: 'Limit ve Findeks', path: '/banka/limit-ve-findeks' },
  kovenant: { ...BANKA, title: 'Kovenantlar', path: '/banka/kovenantlar' },
  'urun-riskleri': { ...BANKA, title: 'Ürün Bazlı Riskler', path: '/banka/urun-riskleri' },
  'nakit-plani': {
    ...ANALIZ,
    runScoped: false,
    title: '13 Haftalık Nakit Planı',
    path: '/nakit/nakit-plani',
  },
  'gunluk-finans': { ...NAKIT, title: 'Günlük Finans', path: '/nakit/gunluk-finans' },
  'tesvik-belge': { ...TESVIK, title: 'Teşvik Belgeleri ve DİİB', path: '/tesvik/belgeler' },
  'tesvik-yasam': { ...TESVIK, title: 'Yatırım Yaşam Döngüsü', path: '/tesvik/yasam-dongusu' },
  'tesvik-arge': {
    ...TESVIK,
    title: 'Ar-Ge / Tasarım Merkezi ve Projeler',
    path: '/tesvik/destek/arge-merkezi',
  },
  'tesvik-teknokent': { ...TESVIK, title: 'Bölge Raporlaması', path: TEKNOKENT_PATHS.raporlama },
  'tesvik-tubitak': {
    ...TESVIK,
    title: 'TÜBİTAK Projeleri ve Destek Talepleri',
    path: '/tesvik/destek/tubitak',
  },
  'tesvik-kosgeb': { ...TESVIK, title: 'KOSGEB Destekleri', path: '/tesvik/destek/kosgeb' },
  'tesvik-gumruk': { ...TESVIK, title: 'Gümrük Sihirbazı', path: GUMRUK_PATH },
  'tesvik-girisim': { ...TESVIK, title: 'Teknogirişim ve Yatırımcı', path: GIRIS_PATHS.girisimler },
  'tesvik-fikri-hak': { ...TESVIK, title: 'Patent ve Fikrî Haklar', path: GIRIS_PATHS.fikriHaklar },
  'tesvik-fon': { ...TESVIK, title: 'Girişim Sermayesi Yükümlülüğü', path: GIRIS_PATHS.yukumluluk },
  'tesvik-doviz': { ...MEVZUAT, title: 'TCMB Döviz Dönüşüm Desteği', path: DOVIZ_DONUSUM_ROUTE },
  bildirim: { group: 'Genel Bakış', title: 'Genel Bakış', path: '/', runScoped: false },
} as const satisfies Record<string, SummaryScreen>;

export type SummaryScreenKey = keyof typeof OZET_SCREENS;

const isScreenKey = (key: string): key is SummaryScreenKey => key in OZET_SCREENS;
export const SUMMARY_SCREENS: readonly SummaryScreenKey[] = Object.keys(OZET_SCREENS).filter(isScreenKey);

/** "Analiz > Oranlar ve Yorumlar" */
export function ozetScreenLabel(key: SummaryScreenKey): string {
  const { group, title } = OZET_SCREENS[key];
  return group === title ? title : `${group} > ${title}`;
}

/** The address of a summary's screen; one that shows a run gets it. */
export function screenTarget(
  key: SummaryScreenKey,
  runId: string,
  params?: Readonly<Record<string, string>> | null,
) {
  const { path, search, runScoped }: SummaryScreen = OZET_SCREENS[key];
  return { path, search: { ...search, ...(runScoped && { calistirma: runId }), ...params } };
}

export function ozetHedef(
  key: SummaryScreenKey,
  runId: string,
  referans: string,
  params?: Readonly<Record<string, string>> | null,
): SummaryTarget {
  const { path, search } = screenTarget(key, runId, params);
  return { rota: path, ...(Object.keys(search).length > 0 && { parametreler: search }), referans };
}
