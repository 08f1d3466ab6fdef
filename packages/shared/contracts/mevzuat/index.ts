import { mevzuatAciklamaContracts } from './aciklama.ts';
import { mevzuatAnalizContracts } from './analiz.ts';
import { belgeIndirContracts } from './belge-indir.ts';
import { mevzuatEslemeContracts } from './esleme.ts';
import { mevzuatIzlemeContracts } from './izleme.ts';
import { mevzuatKartContracts } from './kart.ts';
import { ozelgeTamContracts } from './ozelge-tam.ts';
import { mevzuatTaramaContracts } from './tarama.ts';

/** One line for each part of the service, in alphabetical order. */
export const mevzuatOperations = [
  ...mevzuatAciklamaContracts,
  ...mevzuatAnalizContracts,
  ...belgeIndirContracts,
  ...mevzuatEslemeContracts,
  ...mevzuatIzlemeContracts,
  ...mevzuatKartContracts,
  ...ozelgeTamContracts,
  ...mevzuatTaramaContracts,
] as const;
