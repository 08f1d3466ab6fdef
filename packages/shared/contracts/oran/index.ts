/*
 * Joins the ratio contracts into one flat tuple; the stress contract goes in without a spread
 * because it is a single contract, not a list.
 */
import { analizBeneishContracts } from './analiz-beneish.ts';
import { analizGelismisContracts } from './analiz-gelismis.ts';
import { oranBilgiContracts } from './oran-bilgi.ts';
import { sektorKiyasContracts } from './sektor-kiyas.ts';
import { analizGelismisStres } from './stres.ts';

export const oranOperations = [
  ...analizBeneishContracts,
  analizGelismisStres,
  ...oranBilgiContracts,
  ...sektorKiyasContracts,
  ...analizGelismisContracts,
] as const;
