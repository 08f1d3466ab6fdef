// Turns an instruction into change cards, or into one for a person when it isn't understood to its last word.
import { foldChars } from '../../../text/folding.ts';
import { ALINTI_AC, ALINTI_KAPA } from '../belge/yazim.ts';
import { type Alinti, alintilariGeriKoy } from '../hukum/alintilar.ts';
import {
  anilanHedef,
  belgeAtiflari,
  degistirebilirMi,
  type Hedef,
  type HedefAdlari,
} from '../hukum/hedef.ts';
import { type BaglamKonumu, BOS_KONUM, type CumleBaglami, tekMaddeninKonumu } from './baglam.ts';
import { istekSayisi } from './bloklar.ts';
import { type Degisiklik, degisiklikleriBul } from './degisiklikler.ts';
import { elleKart, kartKur, type MaddeIsi } from './kart.ts';
import { KONUM_DESENLERI, type Konum, konumParcalariniBul } from './konum.ts';
import { onermeleriOku } from './onermeler.ts';
import { BELIRSIZ } from './siralar.ts';
import { sozleriOku } from './sozler.ts';
import type { Yonerge } from './yonergeler.ts';

const LONGEST_EXCERPT = 200;
/** Longer ones are no instructions, however they may end. */
const LONGEST_INSTRUCTION = 10_000;

const kisalt = (text: string): string =>
  text.length > LONGEST_EXCERPT ? `${text.slice(0, LONGEST_EXCERPT - 1)}…` : text;

function oku(
  { fiil, metin }: Yonerge,
  work: MaddeIsi,
  hedef: Hedef | null,
): Degisiklik[] | { neden: string } {
  if (metin.length > LONGEST_INSTRUCTION) return { neden: 'cümle bir değişiklik hükmü için çok uzun' };
  const words = sozleriOku(metin, work.baglam.adlar);
  if (!Array.isArray(words))
    return { neden: `“${words.bilinmeyen}” sözü tanınan değişiklik kalıplarında yok` };
  const statements = onermeleriOku(words, metin, fiil);
  if (!statements) return { neden: 'cümle kuruluşu tanınan değişiklik kalıplarına uymuyor' };
  const changes = degisiklikleriBul(work, statements, hedef);
  if (!changes) return { neden: 'değişikliğin yeri ya da yeni metni kesin olarak belirlenemedi' };
  return changes.every((change) => degistirebilirMi(work.bolum.tur, change.hedef))
    ? changes
    : { neden: 'bu belge kanun değiştiremez' };
}

/** Whether each of its announcements is for one place, so that each has one quotation. */
function birerYerIcin(instruction: string, requests: number, names: HedefAdlari): boolean {
  let words = instruction;
  for (const { bas, bitis } of belgeAtiflari(instruction, names))
    words = words.slice(0, bas) + ' '.repeat(bitis - bas) + words.slice(bitis);
  return (foldChars(words).match(/,| (?:ve|ile|ila) /g)?.length ?? 0) < requests;
}

/** Leaves an instruction to a person, with the new wording that surely belongs to it. */
function elleBirak({ metin }: Yonerge, work: MaddeIsi, hedef: Hedef | null, neden: string): void {
  const { baglam, blokKuyrugu, kalanIstek } = work;
  const requests = istekSayisi(metin);
  const isSure = !work.bloklarAcik && blokKuyrugu.length === kalanIstek;
  const own = isSure && birerYerIcin(metin, requests, baglam.adlar) ? blokKuyrugu.splice(0, requests) : [];
  if (own.length < requests) work.bloklarAcik = true;
  work.kalanIstek -= requests;
  const source = [work.cumle, ...own.map((block) => `${ALINTI_AC}${block.metin}${ALINTI_KAPA}`)].join('\n');
  const part = kisalt(alintilariGeriKoy(metin, work.alintilar));
  const target = anilanHedef(metin, { hedef, adlar: baglam.adlar });
  const why = `Cümlenin şu bölümü çözülemedi: “${part}” (${neden}).`;
  elleKart(work, source, why, target, tekMaddeninKonumu(metin.slice(0, LONGEST_INSTRUCTION)));
  baglam.konum = { ...sonYer(metin.slice(0, LONGEST_INSTRUCTION), baglam), fikra: BELIRSIZ };
  baglam.yerler = null;
  if (hedef) baglam.hedef = target;
}

/** "(II/A-8.1.) ve (II/B-2) bölümlerinin" */
function birdenCokBolum(folded: string): boolean {
  const names = folded.match(new RegExp(KONUM_DESENLERI.bolum, 'g')) ?? [];
  return (
    new Set(names.map((name) => name.split(' ', 1)[0])).size > 1 || names.some((name) => /l[ae]r/.test(name))
  );
}

/** The article or section that an instruction names last, or the one spoken of before. */
function sonYer(instruction: string, { konum, adlar }: CumleBaglami): BaglamKonumu {
  const folded = foldChars(instruction);
  const { maddeler, tablo } = konumParcalariniBul(instruction, folded);
  const madde = maddeler.at(-1) ?? null;
  if (madde) return { ...BOS_KONUM, madde };
  if (tablo) return birdenCokBolum(folded) ? BOS_KONUM : { ...BOS_KONUM, tablo };
  if (belgeAtiflari(instruction, adlar).length) return BOS_KONUM;
  return { ...BOS_KONUM, madde: konum.madde, tablo: konum.tablo };
}

/** Renumbering changes no wording: it is told on the card of the change that caused it. */
function teselsulNotu({ metin }: Yonerge, work: MaddeIsi): boolean {
  const card = work.sonKart;
  if (card?.tur !== 'degisiklik' || card.kaynakMetin !== work.cumle || istekSayisi(metin)) return false;
  // Behind it, "aynı fıkra" may be the one with the new number.
  const { konum } = work.baglam;
  if (/\bfikra/.test(foldChars(metin))) work.baglam.konum = { ...konum, fikra: BELIRSIZ };
  else if (konum.bentler.length) work.baglam.konum = { ...konum, bentler: [BELIRSIZ] };
  work.baglam.yerler = null;
  card.notlar.push(`Aynı hükümle numaralar da değişiyor: “${alintilariGeriKoy(metin, work.alintilar)}”.`);
  return true;
}

/** Sections of communiqués are named by their quoted titles. */
const konumAdlari = (konum: Konum, quotations: readonly Alinti[]): Konum => ({
  ...konum,
  etiket: alintilariGeriKoy(konum.etiket, quotations),
  parca: konum.parca && alintilariGeriKoy(konum.parca, quotations),
});

export function yonergeyiCoz(instruction: Yonerge, work: MaddeIsi, hedef: Hedef | null): void {
  if (instruction.fiil === 'teselsul' && teselsulNotu(instruction, work)) return;
  const { blokKuyrugu, kalanIstek, baglam } = work;
  const before = { blokKuyrugu: [...blokKuyrugu], kalanIstek, baglam: { ...baglam } };
  const changes = oku(instruction, work, hedef);
  if (Array.isArray(changes)) {
    for (const change of changes) {
      const konum = change.konum && konumAdlari(change.konum, work.alintilar);
      kartKur(work, { tur: 'degisiklik', kaynakMetin: work.cumle, ...change, konum });
    }
  } else {
    Object.assign(work, before);
    elleBirak(instruction, work, hedef, changes.neden);
  }
}
