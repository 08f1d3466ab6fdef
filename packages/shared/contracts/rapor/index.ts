import { paylasimContracts } from './paylasim.ts';
import { raporContracts } from './rapor.ts';

export const raporOperations = [...raporContracts, ...paylasimContracts] as const;
