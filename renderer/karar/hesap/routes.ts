/*
 * Declares the routes of the calculator area: the centre, the history, the engineering catalogue,
 * one per calculator kind, and three trial screens from the neighbouring folder. Each entry takes
 * its menu place and permission from one shared object and loads its screen through a dynamic
 * import when needed. The routes per kind are generated from HESAP_KINDS, so their paths and
 * titles follow the shared tables.
 */
import { BookOpen, Calculator, History } from 'lucide-react';
import type { RouteDefinition } from '#renderer/app/routes/definitions.ts';
import { lazyScreen } from '#renderer/app/routes/lazy-screen.ts';
import {
  HESAP_GECMIS_ROUTE,
  HESAP_KIND_LABELS,
  HESAP_KIND_ROUTES,
  HESAP_KINDS,
  HESAP_MERKEZ_ROUTE,
  MUHENDISLIK_ROUTE,
} from '#shared/karar/hesap/kinds.ts';
import { TRIAL_ROUTES } from '../deneme/paths.ts';

/**
 * The const assertion keeps the literal types, which would otherwise widen to string when the
 * object is spread into a route. As it is spread first, an entry can override any of these fields.
 */
const PLACE = { group: 'mevzuat', section: 'hesaplayicilar', permission: 'read' } as const;

/**
 * lazyScreen takes a loader and the name of the export to render. The tool screens have no export
 * per kind, so their loader calls toolScreen(kind) after the import and returns the component
 * under the name page. Those entries and the engineering catalogue are marked hidden. A new kind
 * gets its route here by itself, but needs an entry in HESAP_KIND_ROUTES and HESAP_KIND_LABELS.
 */
export const HESAP_ROUTES: readonly RouteDefinition[] = [
  {
    ...PLACE,
    path: HESAP_MERKEZ_ROUTE,
    title: 'Finans Hesaplayıcıları',
    icon: Calculator,
    description: 'Faiz, kredi, taksit, iskonto, başabaş, getiri, kur ve mühendislik ekonomisi hesapları.',
    component: lazyScreen(() => import('./centre-screen.tsx'), 'HesapMerkezPage'),
  },
  {
    ...PLACE,
    path: HESAP_GECMIS_ROUTE,
    title: 'Hesaplama Geçmişi',
    icon: History,
    description: 'Kaydedilen finans hesaplarını açın, karşılaştırın veya PDF alın.',
    component: lazyScreen(() => import('./kayitlar/history-screen.tsx'), 'HesapGecmisPage'),
  },
  {
    ...PLACE,
    path: MUHENDISLIK_ROUTE,
    title: 'Mühendislik Ekonomisi',
    icon: BookOpen,
    hidden: true,
    description: 'Eşdeğerlik, seriler, değerleme ve yenileme yöntemlerinin kataloğu.',
    component: lazyScreen(() => import('./engineering-screen.tsx'), 'MuhendislikPage'),
  },
  ...HESAP_KINDS.map((kind) => ({
    ...PLACE,
    path: HESAP_KIND_ROUTES[kind],
    title: HESAP_KIND_LABELS[kind],
    description: `${HESAP_KIND_LABELS[kind]} hesaplayıcısı.`,
    hidden: true,
    component: lazyScreen(
      async () => ({ page: (await import('./tool-screen.tsx')).toolScreen(kind) }),
      'page',
    ),
  })),
  {
    ...PLACE,
    path: TRIAL_ROUTES.creditTrial,
    title: 'Kredi Denemesi',
    description: 'Düşünülen bir kredinin planını ve mevcut ödemelere ekleyeceği aylık yükü görün.',
    component: lazyScreen(() => import('../deneme/credit-trial-screen.tsx'), 'KrediDenemesiPage'),
  },
  {
    ...PLACE,
    path: TRIAL_ROUTES.earlySettlement,
    title: 'Erken Kapama',
    description: 'Bankanın kapama teklifini kredinin kalan ödemeleriyle karşılaştırın.',
    component: lazyScreen(() => import('../deneme/early-settlement-screen.tsx'), 'ErkenKapamaPage'),
  },
  {
    ...PLACE,
    path: TRIAL_ROUTES.saleFinancing,
    title: 'Satış Finansman Maliyeti',
    description: 'Vadeli bir satışın finansman maliyetini ve kalan kazancı hesaplayın.',
    component: lazyScreen(() => import('../deneme/sale-financing-screen.tsx'), 'SatisFinansmanPage'),
  },
];
