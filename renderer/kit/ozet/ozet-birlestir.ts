import { maddeOf, type OzetGirdisi, type OzetMaddesi, onemeGore } from './ozet-girdisi.ts';
import { kisalt, teknikKismiAyir } from './sade-ozet.ts';

/** As the evaluation may have shortened it. */
const shortOf = (metin: string): string => kisalt(teknikKismiAyir(metin).sade).kisa;

/** The sentence without what it speaks of ("TBK-1: …"). */
const sentenceOf = (metin: string): string =>
  shortOf(metin)
    .replace(/^[^:]{1,40}: /, '')
    .toLocaleLowerCase('tr');

/** Whether the evaluation has said this already, be it in fewer words. */
function saysIt(said: OzetMaddesi, own: OzetMaddesi): boolean {
  const [theirs, ours] = [sentenceOf(said.metin), sentenceOf(own.metin)];
  const isSame = theirs.endsWith('…') ? ours.startsWith(theirs.slice(0, -1)) : theirs === ours;
  const subjects = [said.metin, own.metin].map((metin) => /^[^:]{1,40}(?=: )/.exec(metin)?.[0]);
  return isSame && (!subjects[0] || !subjects[1] || subjects[0] === subjects[1]);
}

/** The evaluation of several companies' records names each before its finding; a screen of one doesn't. */
const isSubjectOf = (said: OzetMaddesi, own: OzetMaddesi): boolean =>
  saysIt(said, own) || shortOf(said.metin).endsWith(`: ${shortOf(own.metin)}`);

/** The screen speaks for itself; the evaluation tells how grave its findings are and where they lead. */
function ekranaGore(ana: OzetGirdisi, ek: OzetGirdisi): OzetGirdisi {
  const bulgular = onemeGore([...(ana.dikkat ?? []), ...(ana.ayrintiDikkat ?? [])]);
  const adimlar = [...(ana.bekliyor ?? []), ...(ana.ayrintiBekliyor ?? [])].map(maddeOf);
  const dikkat = (ek.dikkat ?? []).map((own) => ({
    ...own,
    ...bulgular.find((said) => isSubjectOf(said, own)),
    metin: own.metin,
  }));
  // A level that comes from another screen's findings would contradict these.
  const enAgir = bulgular[0]?.onem;
  const kendiDuzeyi = !enAgir || dikkat.some(({ onem }) => onem === enAgir);
  // So would a verdict that counts others; one that could judge nothing counts none.
  const kendiSayisi = enAgir === 'bilgi' || bulgular.length === dikkat.length;
  return {
    ...ana,
    neOluyor: ek.neOluyor,
    dikkat,
    bekliyor: (ek.bekliyor ?? []).map(maddeOf).map((own) => ({
      ...own,
      ...adimlar.find((said) => isSubjectOf(said, own)),
      metin: own.metin,
    })),
    ayrinti: kendiSayisi ? ana.neOluyor.map((madde) => maddeOf(madde).metin) : [],
    ayrintiDikkat: [],
    ayrintiBekliyor: [],
    bilgi: [...(ana.bilgi ?? []), ...(ek.bilgi ?? [])],
    rozetler: kendiDuzeyi ? ana.rozetler : [],
    veri: { ...ek.veri, ...ana.veri },
  };
}

/**
 * An evaluation followed by what the screen itself has to say beyond it; badges and scope lines are the
 * evaluation's alone.
 */
export function ozetleriBirlestir(ana: OzetGirdisi, ek: OzetGirdisi): OzetGirdisi {
  if (ek.tam) return ekranaGore(ana, ek);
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
