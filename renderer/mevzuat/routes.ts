/*
 * Declares the screens of the legislation section as a table of routes. Each entry takes the
 * common settings from PLACE, a path from the shared constants, the texts that describe the screen
 * and a component made by lazyScreen. The import of a screen sits inside a function, so its module
 * is not loaded when this table is read. The string beside it names the export to use, so renaming
 * a page component such as OzelgeArsiviPage means changing that string too. The article screen
 * alone is marked hidden, and its own hint tells the user to reach it from the search or the
 * document list.
 */
import {
  MEVZUAT_ANALIZ_ROUTE,
  MEVZUAT_ARA_ROUTE,
  MEVZUAT_ARASTIRMA_ROUTE,
  MEVZUAT_BUGUN_ROUTE,
  MEVZUAT_DEGISIKLIKLER_ROUTE,
  MEVZUAT_ESLEME_ROUTE,
  MEVZUAT_GECMIS_ROUTE,
  MEVZUAT_IZLEME_ROUTE,
  MEVZUAT_MADDE_ROUTE,
  MEVZUAT_OZELGE_ROUTE,
  MEVZUAT_RAPORLAR_ROUTE,
} from '#shared/mevzuat/yerler.ts';
import type { RouteDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

/**
 * Spread first into each route, so a property written in an entry after it would win over the one
 * here. The const assertion keeps values such as 'read' as literal types, where a plain object
 * would widen them to string. The permission is the one for the route as a whole. Actions inside a
 * screen ask for their own: on the rulings page, taking a report needs export and starting a
 * download needs import, both in the module uyum. A change made here reaches all routes of the
 * table at once, so a setting meant for one screen belongs in its own entry.
 */
const PLACE = { group: 'mevzuat', section: 'takip', permission: 'read', sharedRecords: true } as const;

/** Legislation tracking; its operations belong to the compliance module. */
export const MEVZUAT_ROUTES: readonly RouteDefinition[] = [
  {
    ...PLACE,
    path: MEVZUAT_DEGISIKLIKLER_ROUTE,
    title: 'Değişiklikler',
    description: 'Günlük tarama: izlenen kanunlarla ilgili Resmî Gazete başlıkları ve yeni özelgeler.',
    ozet: {
      neOluyor: 'Resmî Gazete ve özelgeler her gün taranır.',
      bekliyor: 'Bugünü “Şimdi denetle” ile tarayın.',
    },
    component: lazyScreen(() => import('./degisiklikler/degisiklikler-screen.tsx'), 'DegisikliklerPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_ANALIZ_ROUTE,
    title: 'Gazete Analizi',
    description: 'Resmî Gazete metnindeki değişiklik hükümleri: eski ve yeni metin, yürürlük, inceleme.',
    ozet: {
      neOluyor: 'Resmî Gazete metinleri değişiklik kartlarına ayrılır.',
      bekliyor: 'Bir PDF yükleyin ya da başlığın bağlantısını yapıştırın.',
    },
    component: lazyScreen(() => import('./analiz/gazete-analizi-screen.tsx'), 'GazeteAnaliziPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_BUGUN_ROUTE,
    title: 'Bugünün Resmî Gazetesi',
    description: 'Günün ya da önceki bir günün Resmî Gazete başlıkları; seçilenler analiz edilir.',
    ozet: {
      neOluyor: 'Resmî Gazete sayılarının fihristi.',
      bekliyor: 'Sizi ilgilendiren başlıkları seçip analiz edin.',
    },
    component: lazyScreen(() => import('./bugun/bugun-screen.tsx'), 'BugunPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_ESLEME_ROUTE,
    title: 'Eşleme ve Etki',
    description: 'Mevzuat değişikliğinin etkilediği yasal parametre, kalem ve hesaplar; madde eşlemeleri.',
    ozet: {
      neOluyor: 'Değişen maddelerin programdaki etkileri.',
      bekliyor: 'Bekleyen etkileri resmî metinden doğrulayın.',
    },
    component: lazyScreen(() => import('./esleme/esleme-etki-screen.tsx'), 'EslemeEtkiPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_IZLEME_ROUTE,
    title: 'İzleme Listesi',
    description: 'Değişiklikleri izlenen kanun ve maddeler; kendi seçimlerinizi ekleyin.',
    ozet: {
      neOluyor: 'İzlenen kanun ve maddeler.',
      bekliyor: 'Yıldızlı satırlardaki değişiklikleri inceleyin.',
    },
    component: lazyScreen(() => import('./izleme/izleme-listesi-screen.tsx'), 'IzlemeListesiPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_ARASTIRMA_ROUTE,
    title: 'Mevzuat Araştırması',
    description: 'Bir konuyu yerel mevzuat deposunda arar; maddeleri alıntı, künye ve notlarıyla saklar.',
    ozet: {
      neOluyor: 'Konular yerel depoda aranır ve kaynaklarıyla saklanır.',
      bekliyor: 'Bir konu yazıp “Araştır” deyin.',
    },
    component: lazyScreen(() => import('./arastirma/arastirma-screen.tsx'), 'ArastirmaPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_OZELGE_ROUTE,
    title: 'Özelge Arşivi',
    description: 'İndirilen Gelir İdaresi özelgeleri: konu, tarih, kanun ve madde süzgeci, metin ve notlar.',
    ozet: {
      neOluyor: 'İndirilen özelgeler süzülür ve okunur.',
      bekliyor: 'Arşiv boşsa kanun seçip özelgeleri indirin.',
    },
    component: lazyScreen(() => import('./ozelge/ozelge-arsivi-screen.tsx'), 'OzelgeArsiviPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_RAPORLAR_ROUTE,
    title: 'Mevzuat Raporları ve Bülten',
    description: 'Aylık mevzuat bülteni, e-posta taslağı ve mevzuat raporlarına soru.',
    ozet: {
      neOluyor: 'Ayın Resmî Gazete değişiklikleri bülten olur.',
      bekliyor: 'Ayı seçip bülteni alın.',
    },
    component: lazyScreen(() => import('./bulten/raporlar-bulten-screen.tsx'), 'RaporlarBultenPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_ARA_ROUTE,
    title: 'Mevzuat Arama',
    description: 'Depodaki kanun, tebliğ ve özelge metinlerinde söz ya da madde arar.',
    ozet: {
      neOluyor: 'Arama yerel mevzuat deposunda yapılır.',
      bekliyor: 'Aradığınız sözü ya da maddeyi yazın.',
    },
    component: lazyScreen(() => import('./ara/mevzuat-ara-screen.tsx'), 'MevzuatAraPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_GECMIS_ROUTE,
    title: 'Mevzuat Sürüm Geçmişi',
    description: 'Depodaki belgelerin sürümleri ve iki sürüm arasındaki madde farkları.',
    ozet: {
      neOluyor: 'Metni değişen belgelerin önceki hâlleri saklanır.',
      bekliyor: 'Bir belge seçip sürümlerini karşılaştırın.',
    },
    component: lazyScreen(() => import('./gecmis/mevzuat-gecmis-screen.tsx'), 'MevzuatGecmisPage'),
  },
  {
    ...PLACE,
    path: MEVZUAT_MADDE_ROUTE,
    title: 'Mevzuat Maddesi',
    description: 'Bir maddenin metni, değişiklik notları ve atıfları.',
    ozet: {
      neOluyor: 'Depodaki bir belge madde madde okunur.',
      bekliyor: 'Maddeyi aramadan ya da belge listesinden açın.',
    },
    hidden: true,
    component: lazyScreen(() => import('./madde/mevzuat-madde-screen.tsx'), 'MevzuatMaddePage'),
  },
];
