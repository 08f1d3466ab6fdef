import { analizGelismisContracts } from './analiz-gelismis.ts';
import { degerlendirmeContracts } from './degerlendirme.ts';
import { genelbakisContracts } from './genelbakis.ts';
import { oranBilgiContracts } from './oran-bilgi.ts';
import { ozetContracts } from './ozet.ts';
import { sektorContracts } from './sektor.ts';
import { sektorKiyasContracts } from './sektor-kiyas.ts';

export const oranOperations = [
  ...sektorContracts,
  ...genelbakisContracts,
  ...oranBilgiContracts,
  ...sektorKiyasContracts,
  ...degerlendirmeContracts,
  ...analizGelismisContracts,
  ...ozetContracts,
] as const;
