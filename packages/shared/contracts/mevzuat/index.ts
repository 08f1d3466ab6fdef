import { mevzuatAciklamaContracts } from './aciklama.ts';
import { mevzuatAnalizContracts } from './analiz.ts';
import { mevzuatKartContracts } from './kart.ts';
import { ozelgeTamContracts } from './ozelge-tam.ts';

/** One line for each part of the service, in alphabetical order. */
export const mevzuatOperations = [
  ...mevzuatAciklamaContracts,
  ...mevzuatAnalizContracts,
  ...mevzuatKartContracts,
  ...ozelgeTamContracts,
] as const;
