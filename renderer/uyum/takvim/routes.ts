/*
 * Declares the routes of the tax calendar, the obligation centre and the office screens. Each
 * entry joins a shared base (group, section and permission) with its own path, texts and screen.
 * Screens are imported lazily, so their modules load apart from this table. The name given to
 * `lazyScreen` has to match the module's export, as `VergiTakvimiPage` does.
 */
import { MERKEZ_PATH } from '#shared/takvim/merkez/vocabulary.ts';
import { OFIS_PATHS } from '#shared/takvim/ofis/vocabulary.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * `as const` keeps these values as literal types instead of widening them to `string`.
 */
const CALENDAR = { group: 'mevzuat', section: 'takvim', permission: 'read' } as const;
/**
 * The later `section` wins over the spread one, so office routes keep the group and read
 * permission but fall under `ofis`.
 */
const OFFICE = { ...CALENDAR, section: 'ofis' } as const;

/**
 * Entries spread their base first; a field written after it would override the base for that route
 * alone. Apart from the tax calendar's own, paths come from shared constants, so an address is
 * changed there and not here.
 */
export const TAKVIM_ROUTES: readonly RouteDefinition[] = [
  {
    ...CALENDAR,
    path: '/uyum/vergi-takvimi',
    title: 'Vergi Takvimi',
    description: 'Beyan ve ödeme son günleri; nakit planına ekleme ve takvim dosyasına aktarma.',
    ozet: {
      neOluyor: 'Beyan ve ödeme son günleri listeleniyor.',
      bekliyor: 'Tutarını bildiğiniz ödemeleri nakit planına ekleyin.',
    },
    component: lazyScreen(() => import('./vergi-takvimi-screen.tsx'), 'VergiTakvimiPage'),
  },
  {
    ...CALENDAR,
    path: MERKEZ_PATH,
    title: 'Yükümlülük Merkezi',
    description: 'Şirkete düşen işler, sorumluları ve kayıtlarının durumu.',
    ozet: {
      neOluyor: 'Şirkete düşen işler ve kayıtları listeleniyor.',
      bekliyor: 'Şirket profilini cevaplayın, dikkat gerektiren işleri göreve dönüştürün.',
      secimeBagli: true,
    },
    component: lazyScreen(() => import('../merkez/merkez-screen.tsx'), 'YukumlulukMerkeziPage'),
  },
  {
    ...OFFICE,
    path: OFIS_PATHS.portfoy,
    title: 'Mükellef Portföyü',
    description: 'Ofisin mükellefleri, sorumluları ve vergi yükümlülükleri.',
    component: lazyScreen(() => import('../ofis/portfoy-screen.tsx'), 'PortfoyPage'),
  },
  {
    ...OFFICE,
    path: OFIS_PATHS.donemIsleri,
    title: 'Dönem İş Listesi',
    description: 'Mükelleflerin beyan işleri, vadeleri ve beyan kayıtları.',
    component: lazyScreen(() => import('../ofis/donem-isleri-screen.tsx'), 'DonemIsleriPage'),
  },
  {
    ...OFFICE,
    path: OFIS_PATHS.belgeIsteme,
    title: 'Belge İsteme',
    description: 'Mükelleflerden beklenen belgeler ve istek metinleri.',
    component: lazyScreen(() => import('../ofis/belge-isteme-screen.tsx'), 'BelgeIstemePage'),
  },
  {
    ...OFFICE,
    path: OFIS_PATHS.sozlesmeAlacak,
    title: 'Sözleşme ve Alacaklar',
    description: 'Hizmet sözleşmeleri, ücret tahakkukları ve tahsilatlar.',
    component: lazyScreen(() => import('../ofis/sozlesme-alacak-screen.tsx'), 'SozlesmeAlacakPage'),
  },
];
