/*
 * Registers seven `/analiz` screens for the router: each entry pairs a path and its Turkish titles
 * and summary texts with a loader for the screen's module. The `import()` calls sit inside arrow
 * functions, so a screen's module is requested only when `lazyScreen` calls its loader, not when
 * this array is built. The second argument to `lazyScreen` names the export to take from that
 * module, so renaming a page component means changing its string here too. The screens themselves
 * live in three folders: this one, `karsilastirma` and `grup`.
 */
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * Every entry asks for the `read` permission; a screen that also saves or recalculates has to
 * guard those actions itself, as the comparisons page does with `permission="edit"` on its
 * buttons. Two export names differ by three letters: `/analiz/karsilastirmalar` loads
 * `KarsilastirmalarPage`, while `/analiz/donem-karsilastirma` loads `KarsilastirmaPage`. Only the
 * first two entries set `group`, and only the first sets `tur` and `secimeBagli` in its `ozet`, so
 * a new entry can leave these out.
 */
export const KAPANIS_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/analiz/karsilastirmalar',
    title: 'Karşılaştırmalar',
    group: 'risk-uyum',
    section: 'kontroller',
    description: 'Mizan, yevmiye, beyanname, ekstre, e-fatura ve mali tabloları birbiriyle karşılaştırır.',
    ozet: {
      tur: 'baglam',
      neOluyor: 'Dönemin defterleri birbiriyle karşılaştırılıyor.',
      bekliyor: 'Fark çıkan karşılaştırmanın satırlarını inceleyin.',
      secimeBagli: true,
    },
    permission: 'read',
    component: lazyScreen(
      () => import('../karsilastirma/karsilastirmalar-screen.tsx'),
      'KarsilastirmalarPage',
    ),
  },
  {
    path: '/analiz/kur-degerleme',
    title: 'Kur Değerlemesi',
    group: 'risk-uyum',
    section: 'kontroller',
    description: 'Dövizli hesapları dönem sonu kuruyla değerler ve yevmiye maddesini önerir.',
    ozet: {
      neOluyor: 'Dövizli hesaplar dönem sonu kuruyla değerleniyor.',
      bekliyor: 'Hesapların döviz tutarlarını girip kaydedin.',
    },
    permission: 'read',
    component: lazyScreen(() => import('./kur-degerleme-screen.tsx'), 'KurDegerlemePage'),
  },
  {
    path: '/analiz/donem-karsilastirma',
    title: 'Dönem Karşılaştırma',
    section: 'mali-tablolar',
    description: 'Önceki dönemle yatay ve dikey analiz, oran değişimleri ve nakdin yolu.',
    ozet: {
      neOluyor: 'Dönem, önceki dönemle karşılaştırılıyor.',
      bekliyor: 'En çok değişen kalemlerin nedenlerini okuyun.',
    },
    permission: 'read',
    component: lazyScreen(
      () => import('../karsilastirma/donem-karsilastirma-screen.tsx'),
      'KarsilastirmaPage',
    ),
  },
  {
    path: '/analiz/konsolidasyon',
    title: 'Konsolidasyon',
    section: 'grup',
    description: 'Grup şirketlerinin tablolarını eliminasyonlarla birleştirir.',
    ozet: {
      neOluyor: 'Şirketlerin son analizleri tek tabloda birleştirilir.',
      bekliyor: 'Dönemi ve şirketleri seçip önizlemeyi çalıştırın.',
    },
    permission: 'read',
    component: lazyScreen(() => import('../grup/konsolidasyon-screen.tsx'), 'KonsolidasyonPage'),
  },
  {
    path: '/analiz/sirketler-arasi',
    title: 'Şirketler Arası Hesap',
    section: 'grup',
    description: 'Grup şirketlerinin birbirinden alacakları ve mahsup kontrolü.',
    ozet: {
      neOluyor: 'Şirketlerin birbirine borçları burada izlenir.',
      bekliyor: 'Bakiyeleri girin, sonra mahsup edilecek şirketleri seçin.',
    },
    permission: 'read',
    component: lazyScreen(() => import('../grup/sirketler-arasi-screen.tsx'), 'SirketlerArasiPage'),
  },
  {
    path: '/analiz/yonetim-bilancosu',
    title: 'Yönetim Bilançosu',
    section: 'grup',
    description: 'Elle girilen kısa bilançolar ve şirketlerin birleşik görünümü.',
    ozet: {
      neOluyor: 'Yönetim bilançoları defterlerden bağımsız tutulur.',
      bekliyor: 'Her şirket için aynı tarihli bir bilanço girin.',
    },
    permission: 'read',
    component: lazyScreen(() => import('../grup/yonetim-bilancosu-screen.tsx'), 'YonetimBilancosuPage'),
  },
  {
    path: '/analiz/gelir-gider-plani',
    title: 'Gelir-Gider Planı',
    section: 'tahmin-plan',
    description: 'Aylık ciro, maliyet ve banka ödeme yüküyle yıllık plan.',
    ozet: {
      neOluyor: 'Planlanan ciro, banka ödeme yüküyle karşılaştırılır.',
      bekliyor: 'Ayları açıp ciro ve maliyeti girin.',
    },
    permission: 'read',
    component: lazyScreen(() => import('../grup/gelir-plani-screen.tsx'), 'GelirPlaniPage'),
  },
];
