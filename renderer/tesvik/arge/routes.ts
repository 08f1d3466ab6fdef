/*
 * Declares the R&D section's five screens as data: path, menu texts, icon, required permission and
 * a loader. Each screen is imported only through its loader function, which keeps its code out of
 * the initial load. Read permission opens a screen; editing rights are checked by the actions
 * inside it.
 */
import { CalculatorIcon, FlaskConicalIcon, HandCoinsIcon, HandshakeIcon, UsersIcon } from 'lucide-react';
import { ARGE_STAFF_PATH, ARGE_WAGE_PATH } from '#shared/tesvik/personel/records.ts';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

/**
 * The second argument of lazyScreen is the name of the export to render. It is a plain string, so
 * renaming a page component, such as ArgeIndHibePage in grants-screen.tsx, means changing it here
 * too. The staff and wage paths come from shared constants, which keeps other users of those
 * constants in step; the other three are written out here.
 */
export const ARGE_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/tesvik/destek/arge-merkezi',
    title: 'Ar-Ge / Tasarım Merkezi ve Projeler',
    section: 'arge',
    description:
      'Ar-Ge ve tasarım merkezi dosyaları, personel şartı, projelerin yararlanıcı yolu ve sipariş sözleşmeleri.',
    icon: FlaskConicalIcon,
    permission: 'read',
    component: lazyScreen(() => import('./centers-screen.tsx'), 'ArgeIndMerkeziPage'),
  },
  {
    path: '/tesvik/destek/arge-harcama',
    title: 'Ar-Ge İndirimi Hesabı',
    section: 'arge',
    description:
      'İndirime esas Ar-Ge ve tasarım giderleri, dönemin indirim hakkı, kullanılan ve devreden tutar.',
    icon: CalculatorIcon,
    permission: 'read',
    component: lazyScreen(() => import('./expenses-screen.tsx'), 'ArgeIndHarcamaPage'),
  },
  {
    path: '/tesvik/destek/arge-hibe',
    title: 'Hibe / Fon Mutabakatı',
    section: 'arge',
    description: 'Ar-Ge giderlerine tahsis edilen hibeler ve indirim tabanına etkileri.',
    icon: HandshakeIcon,
    permission: 'read',
    component: lazyScreen(() => import('./grants-screen.tsx'), 'ArgeIndHibePage'),
  },
  {
    path: ARGE_STAFF_PATH,
    title: 'Ar-Ge Personeli ve Zaman Kayıtları',
    section: 'arge',
    description:
      'Ar-Ge, tasarım ve destek personelinin rolleri, proje süreleri, uzaktan çalışması ve kotası.',
    icon: UsersIcon,
    permission: 'read',
    component: lazyScreen(() => import('../personel/staff-screen.tsx'), 'ArgePersonelPage'),
  },
  {
    path: ARGE_WAGE_PATH,
    title: 'Ücret Teşviki Hesabı',
    section: 'arge',
    description: 'Ar-Ge personelinin ücretinde gelir vergisi stopajı teşviki ve 05746 prim desteği.',
    icon: HandCoinsIcon,
    permission: 'read',
    component: lazyScreen(() => import('../personel/wage-screen.tsx'), 'UcretTesvikPage'),
  },
];
