import type { TuretmeDugumu } from '#shared/data/derivation-nodes.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import type { DerivationNode } from '../node.ts';
import { analysisNode } from './analysis.ts';
import { baBsNode } from './ba-bs.ts';
import { comparisonNode } from './comparisons.ts';
import { provisionalTaxNode, vatNode, withholdingNode } from './estimates.ts';

/** A program that calculates otherwise derives anew what its earlier versions made of the same input. */
const byTheseRules = (node: DerivationNode): DerivationNode => ({
  ...node,
  parmakIzi(books) {
    const input = node.parmakIzi(books);
    return input && `${ENGINE_VERSION}|${input}`;
  },
});

/** A node that isn't listed has nothing to derive from. */
export const DERIVATION_NODES: Readonly<Partial<Record<TuretmeDugumu, DerivationNode>>> = {
  analiz: analysisNode,
  beyanname_kdv: byTheseRules(vatNode),
  beyanname_gecici: byTheseRules(provisionalTaxNode),
  beyanname_muhtasar: byTheseRules(withholdingNode),
  beyanname_babs: byTheseRules(baBsNode),
  karsilastirma: byTheseRules(comparisonNode),
};
