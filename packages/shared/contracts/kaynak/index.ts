/*
 * Gathers the contracts of the data source area into one flat list, in which each operation stands
 * by itself and not inside the list of its own module. An operation added to one of the spread
 * lists arrives here without a change; a new module has to be imported and spread.
 */
import { araclarContracts } from './araclar.ts';
import { baglantiContracts } from './baglanti.ts';
import { caprazContracts } from './capraz.ts';
import { gelirGiderContracts } from './gelir-gider.ts';
import { gmsYedekContracts } from './gms-yedek.ts';
import { kaynakContracts } from './kaynak.ts';
import { kesifContracts } from './kesif.ts';
import { klasorContracts } from './klasor.ts';
import { ortamContracts } from './ortam.ts';
import { senkronContracts } from './senkron.ts';
import { topluContracts } from './toplu.ts';
import { veriMerkeziDurum } from './veri-merkezi.ts';
import { veriSagligiContracts } from './veri-sagligi.ts';
import { kopyaContracts } from './yedek.ts';

/**
 * `veriMerkeziDurum` is a single contract and goes in without a spread. The `as const` keeps the
 * list a tuple, so the type of each contract survives instead of widening to a union of them.
 */
export const kaynakOperations = [
  ...veriSagligiContracts,
  veriMerkeziDurum,
  ...kaynakContracts,
  ...baglantiContracts,
  ...kesifContracts,
  ...senkronContracts,
  ...caprazContracts,
  ...topluContracts,
  ...gelirGiderContracts,
  ...kopyaContracts,
  ...gmsYedekContracts,
  ...araclarContracts,
  ...ortamContracts,
  ...klasorContracts,
] as const;
