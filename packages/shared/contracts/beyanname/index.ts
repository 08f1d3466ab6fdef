import { beyannameContracts } from './beyanname.ts';
import { efaturaXmlContracts } from './efatura-xml.ts';
import { mutabakatContracts } from './mutabakat.ts';
import { turetmeContracts } from './turetme.ts';

export const beyannameOperations = [
  ...beyannameContracts,
  ...turetmeContracts,
  ...efaturaXmlContracts,
  ...mutabakatContracts,
] as const;
