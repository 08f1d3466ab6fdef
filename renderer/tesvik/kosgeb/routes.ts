/*
 * Registers the KOSGEB page for users with read permission. The screen is loaded through a dynamic
 * import, and the name given must match its export.
 */
import { HandshakeIcon } from 'lucide-react';
import type { RouteDefinition } from '../../app/routes/definitions.ts';
import { lazyScreen } from '../../app/routes/lazy-screen.ts';

export const KOSGEB_ROUTES: readonly RouteDefinition[] = [
  {
    path: '/tesvik/destek/kosgeb',
    title: 'KOSGEB Destekleri',
    section: 'destek',
    description: 'KOSGEB dosyaları: ön değerlendirme, kredi, destek kolları ve nakit planı.',
    icon: HandshakeIcon,
    permission: 'read',
    component: lazyScreen(() => import('./kosgeb-screen.tsx'), 'KosgebPage'),
  },
];
