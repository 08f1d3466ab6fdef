import { araclarContracts } from './araclar.ts';
import { baglantiContracts } from './baglanti.ts';
import { gelirGiderContracts } from './gelir-gider.ts';
import { gmsYedekContracts } from './gms-yedek.ts';
import { kaynakContracts } from './kaynak.ts';
import { kesifContracts } from './kesif.ts';
import { ortamContracts } from './ortam.ts';
import { senkronContracts } from './senkron.ts';
import { veriSagligiContracts } from './veri-sagligi.ts';
import { kopyaContracts } from './yedek.ts';

export const kaynakOperations = [
  ...veriSagligiContracts,
  ...kaynakContracts,
  ...baglantiContracts,
  ...kesifContracts,
  ...senkronContracts,
  ...gelirGiderContracts,
  ...kopyaContracts,
  ...gmsYedekContracts,
  ...araclarContracts,
  ...ortamContracts,
] as const;
