import { baglantiContracts } from './baglanti.ts';
import { gelirGiderContracts } from './gelir-gider.ts';
import { kaynakContracts } from './kaynak.ts';
import { veriSagligiContracts } from './veri-sagligi.ts';

export const kaynakOperations = [
  ...veriSagligiContracts,
  ...kaynakContracts,
  ...baglantiContracts,
  ...gelirGiderContracts,
] as const;
