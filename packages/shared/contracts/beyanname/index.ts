import { beyannameContracts } from './beyanname.ts';
import { mutabakatContracts } from './mutabakat.ts';
import { turetmeContracts } from './turetme.ts';

export const beyannameOperations = [
  ...beyannameContracts,
  ...turetmeContracts,
  ...mutabakatContracts,
] as const;
