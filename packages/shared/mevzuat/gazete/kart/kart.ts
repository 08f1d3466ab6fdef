import type { GazeteOgeTuru } from '../belge/turler.ts';
import type { Alinti } from '../hukum/alintilar.ts';
import { degistirebilirMi, type Hedef } from '../hukum/hedef.ts';
import type { CumleBaglami } from './baglam.ts';
import type { Konum } from './konum.ts';

export type KartIslemi =
  | 'degistirme'
  | 'ekleme'
  | 'yururlukten_kaldirma'
  | 'ibare_degistirme'
  | 'ibare_ekleme'
  | 'ibare_cikarma'
  | 'baslik_degistirme';

/** Where a new phrase goes: behind or before its anchor, or at an end of the place. */
export type IbareYeri = 'sonra' | 'once' | 'sonuna' | 'basina';

/** One change of the law, or a provision that a person has to read. */
export interface DegisiklikKarti {
  /** From 1, through the whole analysis. */
  sira: number;
  tur: 'degisiklik' | 'elle';
  bolumSira: number;
  bolumBasligi: string;
  bolumTuru: GazeteOgeTuru;
  /** The amending provision: "MADDE 5". */
  atif: string;
  hedef: Hedef | null;
  konum: Konum | null;
  islem: KartIslemi | null;
  eskiIbare: string | null;
  yeniIbare: string | null;
  ibareYeri: IbareYeri | null;
  capaIbare: string | null;
  /** The new wording of a whole article, paragraph, clause, sentence or heading. */
  yeniMetin: string | null;
  /** A whole article is added. */
  yeniMadde: boolean;
  yururluk: { tarih: string | null; not: string | null };
  elleNedeni: string | null;
  notlar: string[];
  /** The words of the Gazette from which the card was made. */
  kaynakMetin: string;
}

export interface BolumKunyesi {
  sira: number;
  baslik: string;
  tur: GazeteOgeTuru;
}

/** An amending article while it is read. */
export interface MaddeIsi {
  atif: string;
  alintilar: readonly Alinti[];
  /** The sentence's quoted new wording that no instruction has taken yet. */
  blokKuyrugu: Alinti[];
  /** How often the rest of the sentence announces new wording. */
  kalanIstek: number;
  /** It is open which wording belongs to an earlier instruction of the sentence. */
  bloklarAcik: boolean;
  /** The sentence with its phrases, but without the new wording that follows it. */
  cumle: string;
  baglam: CumleBaglami;
  bolum: BolumKunyesi;
  kartlar: DegisiklikKarti[];
  sonKart: DegisiklikKarti | null;
}

type KartAlanlari = Partial<DegisiklikKarti> & Pick<DegisiklikKarti, 'tur' | 'kaynakMetin'>;

export const bosKart = (bolum: BolumKunyesi, atif: string, fields: KartAlanlari): DegisiklikKarti => ({
  sira: 0,
  bolumSira: bolum.sira,
  bolumBasligi: bolum.baslik,
  bolumTuru: bolum.tur,
  atif,
  hedef: null,
  konum: null,
  islem: null,
  eskiIbare: null,
  yeniIbare: null,
  ibareYeri: null,
  capaIbare: null,
  yeniMetin: null,
  yeniMadde: false,
  yururluk: { tarih: null, not: null },
  elleNedeni: null,
  notlar: [],
  ...fields,
});

export function kartKur(work: MaddeIsi, fields: KartAlanlari): void {
  const { hedef = null } = fields;
  work.sonKart = bosKart(work.bolum, work.atif, {
    ...fields,
    hedef: degistirebilirMi(work.bolum.tur, hedef) ? hedef : null,
  });
  work.kartlar.push(work.sonKart);
}

export const elleKart = (
  work: MaddeIsi,
  kaynakMetin: string,
  elleNedeni: string,
  hedef: Hedef | null,
  konum: Konum | null = null,
): void => kartKur(work, { tur: 'elle', kaynakMetin, elleNedeni, hedef, konum: hedef && konum });
