/*
 * Joins the contract lists of the support and incentive areas into one flat tuple. Each area keeps
 * its own list, and this module just imports and spreads them, so a new procedure is added in its
 * area's list and a new area needs both an import and a spread here.
 */
import { argeContracts } from './arge/views.ts';
import { destekContracts } from './destek/operations.ts';
import { destekRaporContracts } from './destek/reports.ts';
import { dovizContracts } from './doviz/operations.ts';
import { girisContracts } from './girisim/operations.ts';
import { ihracContracts } from './ihracat/operations.ts';
import { istisnaDamgaContracts } from './istisna/damga.ts';
import { istisnaGumrukContracts } from './istisna/gumruk.ts';
import { istisnaKdvContracts } from './istisna/kdv.ts';
import { istisnaContracts } from './istisna/operations.ts';
import { kosContracts } from './kosgeb/views.ts';
import { kurulusContracts } from './kurulus/processes.ts';
import { argeBordroContracts } from './personel/views.ts';
import { teknokentContracts } from './teknokent/views.ts';
import { tkdContracts } from './tubitak/views.ts';
import { tesvikUygunlukContracts } from './uygunluk/eligibility.ts';
import { tesvikBelgeContracts } from './yatirim/certificates.ts';
import { tesvikKatkiContracts } from './yatirim/katki.ts';
import { indirimliKvContracts } from './yatirim/reduced-tax.ts';
import { tesvikYasamContracts } from './yatirim/yasam-views.ts';

/**
 * Spreading matters: a list added without the three dots would become a single nested element
 * instead of separate contracts. The const assertion keeps the exact type of each entry, which an
 * ordinary array would widen to a union.
 */
export const tesvikOperations = [
  ...argeContracts,
  ...argeBordroContracts,
  ...destekContracts,
  ...destekRaporContracts,
  ...dovizContracts,
  ...girisContracts,
  ...indirimliKvContracts,
  ...ihracContracts,
  ...istisnaContracts,
  ...istisnaDamgaContracts,
  ...istisnaGumrukContracts,
  ...istisnaKdvContracts,
  ...kosContracts,
  ...kurulusContracts,
  ...teknokentContracts,
  ...tesvikBelgeContracts,
  ...tesvikKatkiContracts,
  ...tesvikUygunlukContracts,
  ...tkdContracts,
  ...tesvikYasamContracts,
] as const;
