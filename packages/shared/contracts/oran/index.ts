import { analizGelismisContracts } from './analiz-gelismis.ts';
import { oranBilgiContracts } from './oran-bilgi.ts';
import { sektorContracts } from './sektor.ts';
import { sektorKiyasContracts } from './sektor-kiyas.ts';

export const oranOperations = [
  ...sektorContracts,
  ...oranBilgiContracts,
  ...sektorKiyasContracts,
  ...analizGelismisContracts,
] as const;
