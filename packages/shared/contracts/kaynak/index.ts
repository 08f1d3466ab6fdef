import { gelirGiderContracts } from './gelir-gider.ts';
import { kaynakContracts } from './kaynak.ts';
import { veriSagligiContracts } from './veri-sagligi.ts';

export const kaynakOperations = [
  ...veriSagligiContracts,
  ...kaynakContracts,
  ...gelirGiderContracts,
] as const;
