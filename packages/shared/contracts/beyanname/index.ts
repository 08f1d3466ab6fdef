import { beyannameContracts } from './beyanname.ts';
import { mutabakatContracts } from './mutabakat.ts';

export const beyannameOperations = [...beyannameContracts, ...mutabakatContracts] as const;
