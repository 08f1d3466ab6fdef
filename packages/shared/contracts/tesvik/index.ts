import { argeBordroContracts } from './arge-bordro.ts';
import { argeContracts } from './arge-gorunum.ts';
import { destekContracts } from './destek.ts';
import { destekRaporContracts } from './destek-rapor.ts';
import { dovizContracts } from './doviz-islemler.ts';
import { girisContracts } from './giris.ts';
import { ihracContracts } from './ihrac.ts';
import { indirimliKvContracts } from './indirimli-kv.ts';
import { istisnaContracts } from './istisna.ts';
import { istisnaDamgaContracts } from './istisna-damga.ts';
import { istisnaGumrukContracts } from './istisna-gumruk.ts';
import { istisnaKdvContracts } from './istisna-kdv.ts';
import { kosContracts } from './kos-gorunum.ts';
import { kurulusContracts } from './kurulus.ts';
import { teknokentContracts } from './teknokent-gorunum.ts';
import { tesvikBelgeContracts } from './tesvik-belge.ts';
import { tesvikKatkiContracts } from './tesvik-katki.ts';
import { tesvikUygunlukContracts } from './tesvik-uygunluk.ts';
import { tesvikYasamContracts } from './tesvik-yasam-gorunum.ts';
import { tkdContracts } from './tkd-gorunum.ts';

export const tesvikOperations = [
  ...argeContracts,
  ...argeBordroContracts,
  ...destekContracts,
  ...destekRaporContracts,
  ...dovizContracts,
  ...girisContracts,
  ...indirimliKvContracts,
  ...ihracContracts,
  ...istisnaContracts,
  ...istisnaDamgaContracts,
  ...istisnaGumrukContracts,
  ...istisnaKdvContracts,
  ...kosContracts,
  ...kurulusContracts,
  ...teknokentContracts,
  ...tesvikBelgeContracts,
  ...tesvikKatkiContracts,
  ...tesvikUygunlukContracts,
  ...tkdContracts,
  ...tesvikYasamContracts,
] as const;
