/*
 * Registers the overview page under '/' with its title, icon, help topic and report. The screen is
 * imported only on demand, and its export is named as text, so renaming GenelBakisPage means
 * changing the string here too.
 */
import { LayoutDashboard } from 'lucide-react';
import { GENELBAKIS_GUNLUK_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

/**
 * The report code is the same constant that the screen's report button uses, which keeps the two
 * in step.
 */
export const genelBakisModule: ModuleDefinition = {
  id: 'genel-bakis',
  title: 'Genel Bakış',
  order: 0,
  icon: LayoutDashboard,
  helpTopics: ['genel-bakis'],
  reports: [GENELBAKIS_GUNLUK_OZET_REPORT_CODE],
  routes: [
    {
      path: '/',
      title: 'Genel Bakış',
      description: 'Bugün dikkat isteyenler, son analizler, nakit, vadeler ve limitler tek ekranda.',
      ozet: {
        tur: 'baglam',
        secimeBagli: true,
        neOluyor: 'Şirketlerin günü tek ekranda.',
        bekliyor: 'Açık bulguların en önemlisinden başlayın.',
      },
      component: lazyScreen(() => import('./genel-bakis-screen.tsx'), 'GenelBakisPage'),
    },
  ],
};
