/*
 * Declares the four routes of the support section, with the path, title, description and icon of
 * each. The screens are imported dynamically, so their code stays out of the initial load until a
 * route asks for it.
 */
import { BriefcaseIcon, FilesIcon, LibraryBigIcon, SplitIcon } from 'lucide-react';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * The second argument of lazyScreen must match the name of an export in the imported module, so
 * renaming a page component means changing its string here too. Each route asks only for read
 * permission; a screen that allows changes has to guard them itself, as the snapshot button of the
 * reports does with edit.
 */
export const DESTEK_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/tesvik/destek/projeler',
    title: 'Projeler',
    section: 'destek',
    description: 'Destek projeleri, işyerleri, giderler, personel-zaman ve gelirler.',
    icon: BriefcaseIcon,
    permission: 'read',
    component: lazyScreen(() => import('./projects-screen.tsx'), 'ProjelerPage'),
  },
  {
    path: '/tesvik/destek/tahsisler',
    title: 'Tahsisler ve Çakışma Kontrolü',
    section: 'destek',
    description: 'Desteklerin toplamları, giderlere tahsisleri ve birlikte kullanılamayan destekler.',
    icon: SplitIcon,
    permission: 'read',
    component: lazyScreen(() => import('./allocations-screen.tsx'), 'TahsislerPage'),
  },
  {
    path: '/tesvik/destek/katalog',
    title: 'Destek Kataloğu',
    section: 'destek',
    description: 'Destek programları, sürümleri, çağrıları ve birlikte kullanılıp kullanılamadıkları.',
    icon: LibraryBigIcon,
    permission: 'read',
    component: lazyScreen(() => import('./catalogue-screen.tsx'), 'KatalogPage'),
  },
  {
    path: '/tesvik/destek/raporlar',
    title: 'Destek Raporları',
    section: 'destek',
    description:
      'Teşvik modüllerinin kayıtlı sonuçlarından derlenen raporlar ve değişmeyen anlık görüntüleri.',
    icon: FilesIcon,
    permission: 'read',
    component: lazyScreen(() => import('./reports-screen.tsx'), 'DestekRaporlariPage'),
  },
];
