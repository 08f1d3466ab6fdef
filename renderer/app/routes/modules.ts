/*
 * Gathers the module definitions into one list sorted by their order, from which the registry
 * builds routes and menu and the search builds its screen entries.
 */
import { analizModule } from '../../analiz/module.ts';
import { bankaModule } from '../../banka/module.ts';
import { genelBakisModule } from '../../genel-bakis/module.ts';
import { kararModule } from '../../karar/module.ts';
import { musteriModule } from '../../musteri/module.ts';
import { nakitModule } from '../../nakit/module.ts';
import { raporModule } from '../../rapor/module.ts';
import { tesvikModule } from '../../tesvik/module.ts';
import { uyumModule } from '../../uyum/module.ts';
import { yonetimModule } from '../../yonetim/module.ts';
import type { ModuleDefinition } from './definitions.ts';

/** Every module whose screens the window shows: one line each. */
const definitions: readonly ModuleDefinition[] = [
  genelBakisModule,
  analizModule,
  uyumModule,
  bankaModule,
  nakitModule,
  kararModule,
  musteriModule,
  tesvikModule,
  raporModule,
  yonetimModule,
];

/**
 * The spread makes a copy because sort works in place. Sorting is stable, so modules with an equal
 * order keep their sequence from the list above.
 */
export const MODULES: readonly ModuleDefinition[] = [...definitions].sort((a, b) => a.order - b.order);
