import { mevzuatAciklamaContracts } from './aciklama.ts';
import { mevzuatAnalizContracts } from './analiz.ts';
import { mevzuatArastirmaContracts } from './arastirma.ts';
import { belgeIndirContracts } from './belge-indir.ts';
import { mevzuatBultenContracts } from './bulten.ts';
import { mevzuatDepoContracts } from './depo.ts';
import { mevzuatEskiPanelContracts } from './eski-panel.ts';
import { mevzuatEslemeContracts } from './esleme.ts';
import { mevzuatIzlemeContracts } from './izleme.ts';
import { mevzuatKartContracts } from './kart.ts';
import { mevzuatMetinContracts } from './metin.ts';
import { ozelgeTamContracts } from './ozelge-tam.ts';
import { mevzuatTaramaContracts } from './tarama.ts';

/** One line for each part of the service, in alphabetical order. */
export const mevzuatOperations = [
  ...mevzuatAciklamaContracts,
  ...mevzuatAnalizContracts,
  ...mevzuatArastirmaContracts,
  ...belgeIndirContracts,
  ...mevzuatBultenContracts,
  ...mevzuatEslemeContracts,
  ...mevzuatIzlemeContracts,
  ...mevzuatDepoContracts,
  ...mevzuatEskiPanelContracts,
  ...mevzuatKartContracts,
  ...mevzuatMetinContracts,
  ...ozelgeTamContracts,
  ...mevzuatTaramaContracts,
] as const;
