import type { TuretmeDugumu } from '#shared/data/derivation-nodes.ts';
import type { DerivationNode } from '../node.ts';
import { analysisNode } from './analysis.ts';
import { baBsNode } from './ba-bs.ts';
import { comparisonNode } from './comparisons.ts';
import { provisionalTaxNode, vatNode, withholdingNode } from './estimates.ts';

/** A node that isn't listed has nothing to derive from. */
export const DERIVATION_NODES: Readonly<Partial<Record<TuretmeDugumu, DerivationNode>>> = {
  analiz: analysisNode,
  beyanname_kdv: vatNode,
  beyanname_gecici: provisionalTaxNode,
  beyanname_muhtasar: withholdingNode,
  beyanname_babs: baBsNode,
  karsilastirma: comparisonNode,
};
