import { argeContracts } from './arge-gorunum.ts';
import { dovizContracts } from './doviz-islemler.ts';
import { istisnaContracts } from './istisna.ts';
import { istisnaKdvContracts } from './istisna-kdv.ts';
import { kurulusContracts } from './kurulus.ts';
import { tesvikBelgeContracts } from './tesvik-belge.ts';

export const tesvikOperations = [
  ...argeContracts,
  ...dovizContracts,
  ...istisnaContracts,
  ...istisnaKdvContracts,
  ...kurulusContracts,
  ...tesvikBelgeContracts,
] as const;
