/*
 * Joins the compliance procedures into one flat tuple: nine named here, then two groups spread
 * from their own lists. A procedure added to either group arrives without an edit here.
 */
import { uyumDefterTuruOnerisi } from './book-type.ts';
import {
  uyumIliskiliTarafDurum,
  uyumIliskiliTarafEkle,
  uyumIliskiliTarafGuncelle,
  uyumIliskiliTaraflar,
} from './related-parties.ts';
import { uyumCalistirmalar } from './run.ts';
import { uyumBenford, uyumVergiRiski } from './tax-risk.ts';
import { teblig49Contracts } from './teblig49.ts';
import { uyumTestler } from './tests.ts';
import { ymmContracts } from './ymm.ts';

/**
 * A const tuple lets each entry keep its own type.
 */
export const uyumOperations = [
  uyumCalistirmalar,
  uyumTestler,
  uyumVergiRiski,
  uyumBenford,
  uyumIliskiliTaraflar,
  uyumIliskiliTarafEkle,
  uyumIliskiliTarafGuncelle,
  uyumIliskiliTarafDurum,
  uyumDefterTuruOnerisi,
  ...teblig49Contracts,
  ...ymmContracts,
] as const;
