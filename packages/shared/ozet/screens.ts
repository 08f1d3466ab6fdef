/*
 * Keeps one table from summary screen keys to addresses and builds links from it. `screenTarget`
 * looks up a key and merges the view's own values, the run id and the caller's values into one
 * search object; `ozetHedef` puts that result into the shape of a `SummaryTarget`. The key type
 * and the key list both derive from the table, so a new entry there reaches them without further
 * edits.
 */
import type { SummaryTarget } from '../rapor/degerlendirme/summary.ts';
import { DOVIZ_DONUSUM_ROUTE } from '../tesvik/doviz/yerler.ts';
import { GIRIS_PATHS } from '../tesvik/girisim/targets.ts';
import { GUMRUK_PATH } from '../tesvik/istisna/catalogue.ts';
import { TEKNOKENT_PATHS } from '../tesvik/teknokent/records.ts';

interface SummaryScreen {
  path: string;
  /** Address values that open the right view of the screen. */
  search?: Readonly<Record<string, string>>;
  /** The screen shows the result of one analysis run. */
  runScoped: boolean;
  /** The name of the view that `search` opens, where it isn't the screen itself. */
  view?: string;
}

/**
 * Spread into the entries that open another view of the same screen, so a changed path or run
 * scope reaches them together.
 */
const ORANLAR = { runScoped: true, path: '/analiz/oranlar' } as const;
const RISK = { runScoped: true, path: '/analiz/risk-kurallari' } as const;

/** The screens to which a finding, a glance card or a plan step of a summary leads. */
export const OZET_SCREENS = {
  'veri-merkezi': { runScoped: false, path: '/veri/saglik' },
  tablolar: { runScoped: true, path: '/analiz/mali-tablolar' },
  oranlar: ORANLAR,
  'oranlar-ek': { ...ORANLAR, search: { gorunum: 'ek' } },
  sektor: { ...ORANLAR, search: { gorunum: 'sektor' } },
  saglik: { runScoped: true, path: '/analiz/saglik-skoru' },
  degerlendirme: {
    runScoped: true,
    view: 'Değerlendirme',
    path: '/analiz/genel-ozet',
    search: { sekme: 'degerlendirme' },
  },
  karsilastirma: { runScoped: true, path: '/analiz/donem-karsilastirma' },
  stres: { runScoped: true, path: '/analiz/stres-testleri' },
  risk: RISK,
  mutabakat: { ...RISK, search: { sekme: 'mutabakat' } },
  uyum: { runScoped: false, path: '/uyum/uyum-testleri' },
  vergi: { runScoped: false, path: '/uyum/denetim-riski' },
  'yasal-parametreler': { runScoped: false, path: '/uyum/yasal-parametreler' },
  capraz: { runScoped: false, path: '/veri/kaynaklar' },
  limit: { runScoped: false, path: '/banka/limit-ve-findeks' },
  kovenant: { runScoped: false, path: '/banka/kovenantlar' },
  'urun-riskleri': { runScoped: false, path: '/banka/urun-riskleri' },
  'nakit-plani': { runScoped: false, path: '/nakit/nakit-plani' },
  'gunluk-finans': { runScoped: false, path: '/nakit/gunluk-finans' },
  'tesvik-belge': { runScoped: false, path: '/tesvik/belgeler' },
  'tesvik-yasam': { runScoped: false, path: '/tesvik/yasam-dongusu' },
  'tesvik-arge': {
    runScoped: false,
    path: '/tesvik/destek/arge-merkezi',
  },
  'tesvik-teknokent': { runScoped: false, path: TEKNOKENT_PATHS.raporlama },
  'tesvik-tubitak': {
    runScoped: false,
    path: '/tesvik/destek/tubitak',
  },
  'tesvik-kosgeb': { runScoped: false, path: '/tesvik/destek/kosgeb' },
  'tesvik-gumruk': { runScoped: false, path: GUMRUK_PATH },
  'tesvik-girisim': { runScoped: false, path: GIRIS_PATHS.girisimler },
  'tesvik-fikri-hak': { runScoped: false, path: GIRIS_PATHS.fikriHaklar },
  'tesvik-fon': { runScoped: false, path: GIRIS_PATHS.yukumluluk },
  'tesvik-doviz': { runScoped: false, path: DOVIZ_DONUSUM_ROUTE },
  bildirim: { path: '/', runScoped: false },
} as const satisfies Record<string, SummaryScreen>;

/**
 * This union has exact names because the table uses `satisfies`: the entries are checked against
 * `SummaryScreen` but keep their literal keys. A plain `Record<string, …>` annotation would make
 * it `string`.
 */
export type SummaryScreenKey = keyof typeof OZET_SCREENS;

/**
 * `Object.keys` is typed as `string[]`; this guard narrows the names to the union without a cast.
 */
const isScreenKey = (key: string): key is SummaryScreenKey => key in OZET_SCREENS;
/**
 * Keeps the order in which the table is written.
 */
export const SUMMARY_SCREENS: readonly SummaryScreenKey[] = Object.keys(OZET_SCREENS).filter(isScreenKey);

/** The address of a summary's screen; one that shows a run gets it. */
export function screenTarget(
  key: SummaryScreenKey,
  runId: string,
  params?: Readonly<Record<string, string>> | null,
) {
  // The annotation widens the entry to `SummaryScreen`. Without it, `search` couldn't be read from
  // entries that don't declare it.
  const { path, search, runScoped }: SummaryScreen = OZET_SCREENS[key];
  // Later spreads win, so `params` can replace both the view and the run. Key `sektor`, run "r1"
  // and `{ gorunum: 'ek' }` give `{ gorunum: 'ek', calistirma: 'r1' }`. Spreading undefined, false
  // or null adds nothing, so `limit` without params gives an empty object.
  return { path, search: { ...search, ...(runScoped && { calistirma: runId }), ...params } };
}

export function ozetHedef(
  key: SummaryScreenKey,
  runId: string,
  referans: string,
  params?: Readonly<Record<string, string>> | null,
): SummaryTarget {
  const { path, search } = screenTarget(key, runId, params);
  // An empty search leaves `parametreler` out altogether: `limit` without params yields just
  // `rota` and `referans`.
  return { rota: path, ...(Object.keys(search).length > 0 && { parametreler: search }), referans };
}
