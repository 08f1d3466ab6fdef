// The grammar of an instruction: which changes its words ask for, and where.
import type { FiilTuru } from '../hukum/fiiller.ts';
import type { Hal } from '../hukum/hal.ts';
import type { BelgeAtfi } from '../hukum/hedef.ts';
import type { IbareYeri } from './kart.ts';
import type { Duyuru, Soz } from './sozler.ts';

/** Where a change goes; its paths are stretches of the instruction ("5 inci maddesinin birinci fıkrasında"). */
export interface Yer {
  yollar: string[];
  hal: Hal;
  /** The text as a whole: "Kanuna", "Kanunda". */
  belgeDuzeyi: boolean;
  baslikMi: boolean;
  /** "ikinci fıkrası ile üçüncü fıkrasında": both hold a phrase, or the first is an object of its own. */
  karisik: boolean;
  uc: 'sonuna' | 'basina' | null;
}

/** Wording on lines of its own, or a quotation of the sentence. */
export type YeniMetin = { duyuru: Duyuru } | { alinti: number };

export type Onerme =
  /** From here on another text is amended. */
  | { islem: 'belge'; atif: BelgeAtfi | null }
  | { islem: 'ibare_degistirme'; yer: Yer | null; eski: number; yeni: number }
  | { islem: 'ibare_cikarma'; yer: Yer | null; eski: number }
  | { islem: 'ibare_ekleme'; yer: Yer | null; yeni: number; capa: number | null; ibareYeri: IbareYeri }
  | { islem: 'yururlukten_kaldirma'; yer: Yer }
  | { islem: 'degistirme' | 'baslik_degistirme'; yer: Yer; metin: YeniMetin }
  | { islem: 'ekleme'; yer: Yer; metin: YeniMetin; capa: number | null; ibareYeri: IbareYeri | null };

type Alan = 'degistirir' | 'ekler' | 'kaldirir';
const ALANLAR: Readonly<Record<Exclude<FiilTuru, 'teselsul'>, Alan>> = {
  degistirme: 'degistirir',
  yeniden: 'degistirir',
  ekleme: 'ekler',
  kaldirma: 'kaldirir',
  cikarma: 'kaldirir',
};

type SozTuru<Tur extends Soz['tur']> = Extract<Soz, { tur: Tur }>;
const isKind = <Tur extends Soz['tur']>(word: Soz, kinds: readonly Tur[]): word is SozTuru<Tur> =>
  kinds.some((kind) => kind === word.tur);

/** Reads the words one after the other; what doesn't fit ends the reading. */
class Okuyucu {
  private position = 0;
  private readonly words: readonly Soz[];

  constructor(words: readonly Soz[]) {
    this.words = words;
  }

  peek(ahead = 0): Soz | undefined {
    return this.words[this.position + ahead];
  }

  take<Tur extends Soz['tur']>(...kinds: Tur[]): SozTuru<Tur> | null {
    const word = this.peek();
    if (!word || !isKind(word, kinds)) return null;
    this.position++;
    return word;
  }

  comes(...kinds: Soz['tur'][]): boolean {
    return kinds.every((kind, ahead) => this.peek(ahead)?.tur === kind);
  }

  /** Whether such a word is still to come. */
  awaits(kind: Soz['tur']): boolean {
    return this.words.slice(this.position).some(({ tur }) => tur === kind);
  }

  /** "“A”, “B” ve “C”" */
  quotations(): number[] {
    const ids: number[] = [];
    for (let word = this.take('alinti'); word; word = this.nextQuotation()) ids.push(word.id);
    return ids;
  }

  private nextQuotation() {
    if (!this.comes('ayrac', 'alinti')) return null;
    this.take('ayrac');
    return this.take('alinti');
  }
}

/** Paths joined by commas and "ve" share what follows them; the last one's case tells what they are to it. */
function yeriOku(reader: Okuyucu, text: string): Yer | null {
  const yollar: string[] = [];
  let last: SozTuru<'yer'> | null = null;
  let objects = 0;
  do {
    reader.take('ayrac');
    const start = reader.peek()?.bas ?? 0;
    do last = reader.take('yer') ?? last;
    while (last && (last.hal === 'ilgi' || last.hal === 'yonelme') && reader.comes('yer'));
    if (!last) return null;
    const beside = last.hal === 'ayrilma' ? reader.take('sonra', 'once') : null;
    if (last.hal === 'ayrilma' && !beside) return null;
    yollar.push(text.slice(start, (beside ?? last).bitis));
    if (last.hal === 'yalin') objects++;
  } while (reader.comes('ayrac', 'yer'));
  const uc = reader.take('sonuna', 'basina')?.tur ?? null;
  const karisik = objects > 0 && last.hal !== 'yalin';
  return { yollar, hal: last.hal, belgeDuzeyi: false, baslikMi: last.oge === 'baslik', karisik, uc };
}

/** "“A” ibaresi “B” şeklinde", "“A” ve “B” ibareleri “C” şeklinde", "“A” ibaresi “B”, “C” ibaresi “D” şeklinde" */
function ibareDegisiklikleri(reader: Okuyucu, yer: Yer | null): Onerme[] | null {
  const eskiler: number[] = [];
  do {
    reader.take('ayrac');
    eskiler.push(...reader.quotations());
    if (reader.take('ad')?.hal !== 'yalin') return null;
  } while (reader.comes('ayrac', 'alinti'));
  const first = reader.take('alinti');
  if (!first) return null;
  const yeniler = [first.id];
  while (reader.comes('ayrac', 'alinti') && reader.peek(2)?.tur !== 'ad') {
    reader.take('ayrac');
    yeniler.push(reader.take('alinti')?.id ?? 0);
  }
  reader.take('ad');
  if (!reader.take('bicim') && !reader.awaits('bicim')) return null;
  if (yeniler.length > 1 && yeniler.length !== eskiler.length) return null;
  return eskiler.map((eski, index) => ({
    islem: 'ibare_degistirme',
    yer,
    eski,
    yeni: yeniler[index] ?? first.id,
  }));
}

function ibareEklemeleri(reader: Okuyucu, yer: Yer | null): Onerme[] | null {
  const ids = reader.quotations();
  const [id = 0] = ids;
  const noun = reader.take('ad');
  if (noun?.hal === 'ayrilma') {
    const ibareYeri = reader.take('sonra', 'once')?.tur;
    if (!ibareYeri) return null;
    const added = reader.take('alinti');
    if (added) {
      if (reader.take('ad')?.hal !== 'yalin' && !reader.awaits('ad')) return null;
      return ids.map((capa) => ({ islem: 'ibare_ekleme', yer, yeni: added.id, capa, ibareYeri }));
    }
    const announced = reader.take('asagidaki');
    if (announced?.ne !== 'metin' || !yer || ids.length > 1) return null;
    return [{ islem: 'ekleme', yer, metin: { duyuru: announced }, capa: id, ibareYeri }];
  }
  if (noun?.hal !== 'yalin' || !yer || ids.length > 1) return null;
  if (noun.cumleMi) return [{ islem: 'ekleme', yer, metin: { alinti: id }, capa: null, ibareYeri: yer.uc }];
  return yer.uc && [{ islem: 'ibare_ekleme', yer, yeni: id, capa: null, ibareYeri: yer.uc }];
}

function ibareCikarmalari(reader: Okuyucu, yer: Yer | null): Onerme[] | null {
  const ids = reader.quotations();
  if (reader.take('ad')?.hal !== 'yalin') return null;
  return ids.map((eski) => ({ islem: 'ibare_cikarma', yer, eski }));
}

const IBARELER = { degistirir: ibareDegisiklikleri, ekler: ibareEklemeleri, kaldirir: ibareCikarmalari };

/** What becomes of a part that is named as the object of the verb. */
function parcaDegisikligi(reader: Okuyucu, yer: Yer, alan: Alan): Onerme | null {
  if (alan === 'kaldirir') return { islem: 'yururlukten_kaldirma', yer };
  if (alan !== 'degistirir') return null;
  const islem = yer.baslikMi ? 'baslik_degistirme' : 'degistirme';
  const announced = reader.take('asagidaki');
  if (announced) return announced.ne === 'sekil' ? { islem, yer, metin: { duyuru: announced } } : null;
  const quoted = reader.take('alinti');
  return quoted && reader.take('bicim') ? { islem, yer, metin: { alinti: quoted.id } } : null;
}

/** None when the words don't fit together. */
export function onermeleriOku(words: readonly Soz[], text: string, fiil: FiilTuru): Onerme[] | null {
  if (fiil === 'teselsul') return null;
  const alan = ALANLAR[fiil];
  const reader = new Okuyucu(words);
  const found: Onerme[] = [];
  // None goes on from the instruction before.
  let yer: Yer | null = null;
  for (let word = reader.peek(); word; word = reader.peek()) {
    if (reader.take('ayrac')) continue;
    const act = reader.take('belge');
    if (act) {
      if (act.hal === 'arac') continue;
      found.push({ islem: 'belge', atif: act.atif });
      yer = { yollar: [], hal: act.hal, belgeDuzeyi: true, baslikMi: false, karisik: false, uc: null };
      if (act.hal !== 'yalin') continue;
      if (alan !== 'kaldirir') return null;
      found.push({ islem: 'yururlukten_kaldirma', yer });
    } else if (word.tur === 'yer') {
      yer = yeriOku(reader, text);
      if (!yer || (yer.karisik && alan !== 'degistirir')) return null;
      if (yer.hal !== 'yalin') continue;
      const change = parcaDegisikligi(reader, yer, alan);
      if (!change) return null;
      found.push(change);
    } else if (word.tur === 'alinti') {
      // What was just replaced or repealed as a whole holds no phrase to change.
      const changes = yer?.hal === 'yalin' ? null : IBARELER[alan](reader, yer);
      if (!changes) return null;
      found.push(...changes);
    } else {
      const announced = reader.take('asagidaki');
      if (!announced || announced.ne === 'sekil' || alan !== 'ekler' || !yer) return null;
      found.push({ islem: 'ekleme', yer, metin: { duyuru: announced }, capa: null, ibareYeri: yer.uc });
    }
  }
  return found.some(({ islem }) => islem !== 'belge') ? found : null;
}
