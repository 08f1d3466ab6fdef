/*
 * Lists the routes of the exemption section with the titles and summary texts of their screens.
 * Each screen's module is imported inside a function, so reading this list loads none of them.
 */
import { DAMGA_HARC_PATH, GUMRUK_PATH, KDV_ISTISNA_PATH } from '#shared/tesvik/istisna/catalogue.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * Spread first into each route, so a key written in the route itself would win. The permission
 * covers reading; saving is guarded separately, for instance by the 'create' permission on the
 * button of the KDV save card.
 */
const EXEMPTIONS = { section: 'istisna', permission: 'read' } as const;

/**
 * The string given to lazyScreen names the component within the imported module, so renaming that
 * export means changing it here too.
 */
export const ISTISNA_ROUTES: readonly RouteDefinition[] = [
  {
    ...EXEMPTIONS,
    path: KDV_ISTISNA_PATH,
    perCompany: true,
    title: 'KDV İstisna Sihirbazları',
    description: 'Yazılım satışı, makine alımı, hizmet ihracı ve ithalatta KDV istisnası; makine izleme.',
    ozet: {
      neOluyor: 'KDV istisnası işlem işlem hesaplanıyor, istisnayla alınan makineler izleniyor.',
      bekliyor: 'Bir sihirbaz seçip hesaplayın ve sonucu kaydedin.',
    },
    component: lazyScreen(() => import('./kdv/kdv-screen.tsx'), 'KdvIstisnaPage'),
  },
  {
    ...EXEMPTIONS,
    path: DAMGA_HARC_PATH,
    title: 'Damga ve Harç',
    description: 'Ar-Ge ve teknokent kâğıtlarında damga vergisi istisnası ve harç.',
    ozet: {
      neOluyor: 'Kâğıtların damga vergisi, istisnası ve harcı kâğıt kâğıt hesaplanıyor.',
      bekliyor: 'Bir kâğıdı hesaplayın ve değerlendirmeyi kaydedin.',
    },
    component: lazyScreen(() => import('./damga/damga-screen.tsx'), 'DamgaHarcPage'),
  },
  {
    ...EXEMPTIONS,
    path: GUMRUK_PATH,
    title: 'Gümrük Sihirbazı',
    description: 'Araştırma için muafiyetle ithal edilen eşyanın belgesi, beyannameleri ve kullanımı.',
    ozet: {
      neOluyor: 'Araştırma için ithal edilen eşyanın muafiyeti dosya dosya izleniyor.',
      bekliyor: 'Bir dosya açıp muafiyet belgesini ve eşya listesini girin.',
    },
    component: lazyScreen(() => import('./gumruk/gumruk-screen.tsx'), 'GumrukPage'),
  },
];
