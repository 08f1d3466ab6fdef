import { maddeOf, type OzetGirdisi, type OzetMaddesi } from './ozet-girdisi.ts';
import { kisalt, teknikKismiAyir } from './sade-ozet.ts';

/** The sentence without what it speaks of ("TBK-1: …"), as the evaluation may have shortened it. */
const sentenceOf = (metin: string): string =>
  kisalt(teknikKismiAyir(metin).sade)
    .kisa.replace(/^[^:]{1,40}: /, '')
    .toLocaleLowerCase('tr');

/** Whether the evaluation has said this already, be it in fewer words. */
function saysIt(said: OzetMaddesi, own: OzetMaddesi): boolean {
  const [theirs, ours] = [sentenceOf(said.metin), sentenceOf(own.metin)];
  const isSame = theirs.endsWith('…') ? ours.startsWith(theirs.slice(0, -1)) : theirs === ours;
  const subjects = [said.metin, own.metin].map((metin) => /^[^:]{1,40}(?=: )/.exec(metin)?.[0]);
  return isSame && (!subjects[0] || !subjects[1] || subjects[0] === subjects[1]);
}

/**
 * An evaluation followed by what the screen itself has to say beyond it; badges and scope lines are the
 * evaluation's alone.
 */
export function ozetleriBirlestir(ana: OzetGirdisi, ek: OzetGirdisi): OzetGirdisi {
  const beyond = <Item extends string | OzetMaddesi>(
    own: readonly Item[] = [],
    ...said: (readonly (string | OzetMaddesi)[] | undefined)[]
  ) => {
    const known = said.flatMap((items = []) => items.map(maddeOf));
    return own.filter((item) => !known.some((one) => saysIt(one, maddeOf(item))));
  };
  const kritik = [...(ana.kritik ?? []), ...(ek.kritik ?? [])];
  const ayrinti = [...(ana.ayrinti ?? []), ...beyond(ek.ayrinti, ana.ayrinti)];
  const bilgi = [...(ana.bilgi ?? []), ...beyond(ek.bilgi, ana.bilgi)];
  const veri = { ...ek.veri, ...ana.veri };
  return {
    ...ana,
    neOluyor: [...ana.neOluyor, ...beyond(ek.neOluyor, ana.neOluyor)],
    dikkat: [...(ana.dikkat ?? []), ...beyond(ek.dikkat, ana.dikkat, ana.ayrintiDikkat)],
    bekliyor: [...(ana.bekliyor ?? []), ...beyond(ek.bekliyor, ana.bekliyor, ana.ayrintiBekliyor)],
    ...(kritik.length > 0 && { kritik }),
    ...(ayrinti.length > 0 && { ayrinti }),
    ...(bilgi.length > 0 && { bilgi }),
    ...(Object.keys(veri).length > 0 && { veri }),
    kritikFazla: ana.kritikFazla ?? ek.kritikFazla,
    kritikUyari: ana.kritikUyari ?? ek.kritikUyari,
  };
}
