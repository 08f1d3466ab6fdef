import { ClipboardCheck } from 'lucide-react';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { lazyScreen } from '../app/routes/lazy-screen.ts';

export const uyumModule: ModuleDefinition = {
  id: 'uyum',
  title: 'Vergi ve Uyum',
  group: 'risk-uyum',
  order: 4,
  icon: ClipboardCheck,
  helpTopics: ['uyum'],
  reports: [],
  routes: [
    {
      path: '/uyum/mutabakat',
      title: 'Mutabakat',
      section: 'kontroller',
      description: 'e-Fatura listelerinin muavinle ve KDV beyanıyla karşılaştırılması; XML faturaları.',
      permission: 'read',
      component: lazyScreen(() => import('./mutabakat/mutabakat-screen.tsx'), 'MutabakatPage'),
    },
    {
      path: '/uyum/beyanname-analizi',
      title: 'Beyanname Analizi',
      section: 'beyanname',
      description:
        'Beyanname kayıtları, mizandan tahminler ve kurumlar vergisi ek tablolarının değerlendirmesi.',
      permission: 'read',
      component: lazyScreen(() => import('./beyanname/beyanname-analizi-screen.tsx'), 'BeyannameAnaliziPage'),
    },
    {
      path: '/uyum/yasal-parametreler',
      title: 'Parametreler',
      group: 'mevzuat',
      section: 'hesaplayicilar',
      description:
        'Yasal parametreler: oran, tutar ve hadlerin tarihli sürümleri, paketler ve sektör verisi.',
      permission: 'read',
      component: lazyScreen(() => import('./parametreler/parametreler-screen.tsx'), 'YasalParametrelerPage'),
    },
  ],
};
