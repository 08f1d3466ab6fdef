import { argeContracts } from './arge-gorunum.ts';
import { dovizContracts } from './doviz-islemler.ts';
import { istisnaContracts } from './istisna.ts';
import { istisnaKdvContracts } from './istisna-kdv.ts';
import { kurulusContracts } from './kurulus.ts';

export const tesvikOperations = [
  ...argeContracts,
  ...dovizContracts,
  ...istisnaContracts,
  ...istisnaKdvContracts,
  ...kurulusContracts,
] as const;
