/*
 * Gathers the routes and report codes of the incentive areas into the single definition that
 * describes this module to the application. Each area keeps its own route list, and the lists are
 * spread here into one flat array in the order written. Most report codes are named constants, but
 * the support reports are derived, one code for each entry of DESTEK_RAPOR_TANIMLARI.
 */
import { Sprout } from 'lucide-react';
import { ARGE_IND_REPORT_CODE } from '#shared/tesvik/arge/records.ts';
import { DESTEK_RAPOR_TANIMLARI, destekRaporCode } from '#shared/tesvik/destek/raporlar.ts';
import { DESTEK_REPORT_CODE } from '#shared/tesvik/destek/report-code.ts';
import { TUBITAK_KOSGEB_REPORT_CODE } from '#shared/tesvik/dosya/report-code.ts';
import { GIRIS_REPORT_CODE } from '#shared/tesvik/girisim/targets.ts';
import { IHRAC_REPORT_CODE } from '#shared/tesvik/ihracat/values.ts';
import { ISTISNA_REPORT_CODE } from '#shared/tesvik/istisna/catalogue.ts';
import { KURULUS_REPORT_CODE } from '#shared/tesvik/kurulus/vocabulary.ts';
import { ARGE_REPORT_CODE } from '#shared/tesvik/personel/records.ts';
import { TEKNOKENT_RAPOR_REPORT_CODE } from '#shared/tesvik/teknokent/records.ts';
import {
  TESVIK_ASSESSMENTS_REPORT_CODE,
  TESVIK_ELIGIBILITY_REPORT_CODE,
  TESVIK_LIFECYCLE_REPORT_CODE,
} from '#shared/tesvik/veri/report-code.ts';
import type { ModuleDefinition } from '../app/routes/definitions.ts';
import { YMM_ROUTES } from '../uyum/ymm/routes.ts';
import { ARGE_ROUTES } from './arge/routes.ts';
import { DESTEK_ROUTES } from './destek/routes.ts';
import { GIRISIM_ROUTES } from './girisim/routes.ts';
import { IHRACAT_ROUTES } from './ihracat/routes.ts';
import { ISTISNA_ROUTES } from './istisna/routes.ts';
import { KOSGEB_ROUTES } from './kosgeb/routes.ts';
import { KURULUS_ROUTES } from './kurulus/routes.ts';
import { TEKNOKENT_ROUTES } from './teknokent/routes.ts';
import { TUBITAK_ROUTES } from './tubitak/routes.ts';
import { UYGUNLUK_ROUTES } from './uygunluk/routes.ts';
import { YASAM_ROUTES } from './yasam/routes.ts';
import { YATIRIM_ROUTES } from './yatirim/routes.ts';

/**
 * A new area needs its routes spread into routes, and a report code of its own goes into reports;
 * neither list is derived from the other. Adding an entry to DESTEK_RAPOR_TANIMLARI needs no
 * change here: two entries give two codes through destekRaporCode. YMM_ROUTES lives under the uyum
 * folder, yet its screens belong to this module because they are spread here.
 */
export const tesvikModule: ModuleDefinition = {
  id: 'tesvik',
  title: 'Teşvik ve Destek',
  group: 'tesvik',
  order: 9,
  icon: Sprout,
  helpTopics: ['tesvik'],
  reports: [
    ARGE_IND_REPORT_CODE,
    DESTEK_REPORT_CODE,
    ...DESTEK_RAPOR_TANIMLARI.map(({ kind }) => destekRaporCode(kind)),
    ARGE_REPORT_CODE,
    GIRIS_REPORT_CODE,
    IHRAC_REPORT_CODE,
    ISTISNA_REPORT_CODE,
    KURULUS_REPORT_CODE,
    TEKNOKENT_RAPOR_REPORT_CODE,
    TUBITAK_KOSGEB_REPORT_CODE,
    TESVIK_ELIGIBILITY_REPORT_CODE,
    TESVIK_ASSESSMENTS_REPORT_CODE,
    TESVIK_LIFECYCLE_REPORT_CODE,
  ],
  routes: [
    ...UYGUNLUK_ROUTES,
    ...YASAM_ROUTES,
    ...YATIRIM_ROUTES,
    ...ARGE_ROUTES,
    ...TEKNOKENT_ROUTES,
    ...DESTEK_ROUTES,
    ...YMM_ROUTES,
    ...GIRISIM_ROUTES,
    ...IHRACAT_ROUTES,
    ...ISTISNA_ROUTES,
    ...KURULUS_ROUTES,
    ...TUBITAK_ROUTES,
    ...KOSGEB_ROUTES,
  ],
};
