import type { VeriTuru } from '../data/data-kinds.ts';
import { TURETME_DUGUMLERI, type TuretmeDugumu } from '../data/derivation-nodes.ts';

interface NodeFacts {
  ad: string;
  /** What the node has done, once it has. */
  rozet: string;
  /** Go first when both are asked for. */
  once: readonly TuretmeDugumu[];
  /** The data from which it is derived. */
  turler: readonly VeriTuru[];
}

export const TURETME_GRAFI: Readonly<Record<TuretmeDugumu, NodeFacts>> = {
  analiz: { ad: 'Analiz', rozet: 'Analiz hazır', once: [], turler: ['mizan'] },
  beyanname_kdv: { ad: 'KDV beyannamesi tahmini', rozet: 'KDV hesaplandı', once: [], turler: ['mizan'] },
  beyanname_gecici: {
    ad: 'Geçici vergi tahmini',
    rozet: 'Geçici vergi hesaplandı',
    once: [],
    turler: ['mizan'],
  },
  beyanname_muhtasar: { ad: 'Muhtasar tahmini', rozet: 'Muhtasar hesaplandı', once: [], turler: ['mizan'] },
  beyanname_babs: { ad: 'Ba-Bs tahmini', rozet: 'Ba-Bs hesaplandı', once: [], turler: ['muavin', 'yevmiye'] },
  karsilastirma: {
    ad: 'Karşılaştırmalar',
    rozet: 'Karşılaştırmalar yenilendi',
    once: ['analiz'],
    turler: ['mizan', 'yevmiye', 'ekstre', 'analiz'],
  },
};

/** Each of the nodes once, after those of its prerequisites that are among them. */
export function uretimSirasi(dugumler: Iterable<TuretmeDugumu>): TuretmeDugumu[] {
  const asked = new Set(dugumler);
  const visited = new Set<TuretmeDugumu>();
  const visit = (node: TuretmeDugumu): TuretmeDugumu[] => {
    if (visited.has(node)) return [];
    visited.add(node);
    return [...TURETME_GRAFI[node].once.flatMap(visit), ...(asked.has(node) ? [node] : [])];
  };
  return TURETME_DUGUMLERI.flatMap(visit);
}

export const etkilenenDugumler = (turler: readonly VeriTuru[]): TuretmeDugumu[] =>
  TURETME_DUGUMLERI.filter((node) => TURETME_GRAFI[node].turler.some((kind) => turler.includes(kind)));

export interface DerivationScope {
  turler?: readonly VeriTuru[] | undefined;
  dugumler?: readonly TuretmeDugumu[] | undefined;
  /** Derive also what was derived from the same input; without kinds and nodes, everything. */
  zorla?: boolean | undefined;
}

/** The nodes that a request names and those that its kinds of data affect. */
export const isDugumleri = ({ turler = [], dugumler = [], zorla }: DerivationScope): TuretmeDugumu[] =>
  uretimSirasi(
    zorla && !turler.length && !dugumler.length
      ? TURETME_DUGUMLERI
      : [...dugumler, ...etkilenenDugumler(turler)],
  );

/** What no derivation can give. */
export const KAYNAK_GEREKIR: readonly string[] = [
  'Verilen beyannameler (tahminler onların yerini tutmaz)',
  'Yevmiye ve muavin hareketleri',
  'Banka ekstreleri',
  'e-Fatura ve e-Arşiv listeleri',
];
