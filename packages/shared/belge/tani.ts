import { foldChars } from '../text/folding.ts';
import { textLines } from './taninma/beyanname/text-lines.ts';
import { BELGE_TURLERI, BELGE_TURU_TANIMLARI, type BelgeTuru } from './turler.ts';
import { readPaper } from './vergi/paper.ts';

/** A file name that says what the file is weighs as much as three headings. */
export const AD_PUANI = 3;
export const BASLIK_PUANI = 1;
export const BASLIK_TAVANI = 4;
export const YUKSEK_GUVEN_ESIGI = 5;
export const ORTA_GUVEN_ESIGI = 3;
const CLEAR_LEAD = 2;
const NAMED_HEADINGS = 3;

export interface BelgeAdayi {
  kod: BelgeTuru;
  puan: number;
  /** A sentence that says what speaks for the type. */
  neden: string;
}

export interface BelgeTanisi {
  /** The best first. */
  adaylar: BelgeAdayi[];
  oneri: BelgeTuru | null;
  guven: 'yuksek' | 'orta' | 'dusuk';
}

/** Folded words with a blank on either side of each. */
const wordsOf = (text: string) =>
  // File names of some systems have "ç" as two characters.
  ` ${foldChars(text.normalize('NFC'))
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()} `;

/** Beside a movement's day, amount and balance other lists have headings of their own. */
const OTHER_LISTS = / (hesap (kodu|adi)|cari|musteri|fatura\w*|kdv|matrah|taksit\w*|anapara|limit\w*) /;
/** The two sides of an account are also those of a customer's. */
const LEDGERS = / (evrak|belge|madde|yevmiye|fis|vade\w*) /;
/** Without a balance nothing else may stand there. */
const MOVEMENT_WORDS =
  / (?:(?:tarih|saat|islem|hareket|aciklama|tutar|miktar|meblag|borc|alacak|giren|cikan|gelen|giden|yatan|cekilen|kanal|sube|dekont|referans|valor)\w*|no|tl|try|tipi|turu|b|a)(?= )/g;

/** Bank statements bear no title: their columns tell what they are. */
function hasStatementHeadings(sample: string): boolean {
  return sample.split('\n').some((line) => {
    const words = wordsOf(line);
    if (!/ tarih/.test(words) || OTHER_LISTS.test(words)) return false;
    const hasAmount = / (tutar|miktar|meblag)/.test(words);
    const hasSides =
      / (borc|cikan|giden|cekilen|gider)/.test(words) &&
      / (alacak|giren|gelen|yatan|yatirilan|gelir)/.test(words);
    if (!hasAmount && (!hasSides || LEDGERS.test(words))) return false;
    return / (bakiye|kalan)/.test(words) || words.replace(MOVEMENT_WORDS, '').trim() === '';
  });
}

/** A cash book has a day and a column for each side, as a bank's table may. */
const hasBookHeadings = (sample: string): boolean =>
  sample.split('\n').some((line) => {
    const words = wordsOf(line);
    return (
      / tarih/.test(words) &&
      / (gelir|hasilat)(ler)? /.test(words) &&
      / (gider|masraf)(ler|lar)? /.test(words)
    );
  });

/** What the first lines say of a type beside its hints. */
function structureOf(kod: BelgeTuru, { ornekMetin, hareketler }: Sample): string | null {
  const isBook = !hareketler && hasBookHeadings(ornekMetin ?? '');
  if (isBook && (kod === 'defter' || kod === 'banka_ekstresi'))
    return kod === 'defter' ? 'sütunları tarih, gelir ve gider' : null;
  if (kod === 'musteri_ekstresi' && hareketler) return 'satırları hesapların tarihli hareketleri';
  return kod === 'banka_ekstresi' && !hareketler && hasStatementHeadings(ornekMetin ?? '')
    ? 'sütunları hesap hareketlerinin tarihi, tutarı ve bakiyesi'
    : null;
}

interface Sample {
  ornekMetin?: string | null;
  /** The first rows are those of a journal or a ledger, which has the headings of a trial balance, too. */
  hareketler?: boolean;
}

function candidateOf(kod: BelgeTuru, name: string, extension: string, sample: Sample): BelgeAdayi {
  const { ad, adIpuclari, baslikIpuclari } = BELGE_TURU_TANIMLARI[kod];
  const inName = adIpuclari.find((hint) => name.includes(` ${hint} `));
  const words = wordsOf(sample.ornekMetin ?? '');
  const headings = baslikIpuclari.filter((hint) => words.includes(` ${hint} `));
  const reasons: string[] = [];
  if (inName) reasons.push(`dosya adında “${inName}” geçiyor`);
  if (headings.length) {
    const named = headings.slice(0, NAMED_HEADINGS).map((heading) => `“${heading}”`);
    reasons.push(`ilk satırlarda ${named.join(', ')} başlıkları var`);
  }
  const structure = structureOf(kod, sample);
  if (structure) reasons.push(structure);
  const isOnly = BELGE_TURLERI.every(
    (other) => (other === kod) === BELGE_TURU_TANIMLARI[other].uzantilar.includes(extension),
  );
  if (isOnly) reasons.push(`“.${extension}” uzantısı yalnız bu türde kullanılır`);
  return {
    kod,
    puan:
      (inName || isOnly ? AD_PUANI : 0) +
      (structure ? BASLIK_TAVANI : Math.min(headings.length * BASLIK_PUANI, BASLIK_TAVANI)),
    neden: `${ad} olabilir: ${reasons.join(' ve ')}.`,
  };
}

/** Proposes what a picked file is by its name, its extension and its first lines. */
export function belgeTuruTani({
  ad,
  uzanti,
  ...sample
}: Sample & { ad: string; uzanti: string }): BelgeTanisi {
  const extension = uzanti.trim().replace(/^\./, '').toLowerCase();
  // "HesapHareketleri", "mizan2025", but not "mt940"
  const name = wordsOf(
    ad
      .replace(/\.[^.]*$/, '')
      .replace(/(?<=\p{Ll})(?=\p{Lu})|(?<=\p{L}{3})(?=\d)|(?<=\d)(?=\p{L}{3})/gu, ' '),
  );
  const { kind } = readPaper(textLines((sample.ornekMetin ?? '').split('\n')));
  // Plates, and slips that only tell what is to be paid, have the words of returns.
  const isOtherPaper = kind !== null && kind !== 'beyanname';
  const adaylar = BELGE_TURLERI.filter((kod) => BELGE_TURU_TANIMLARI[kod].uzantilar.includes(extension))
    .map((kod) => candidateOf(kod, name, extension, sample))
    .filter(({ kod, puan }) => puan > 0 && !(sample.hareketler && kod === 'mizan'))
    .filter(({ kod }) => !(isOtherPaper && kod === 'beyanname'))
    .sort((a, b) => b.puan - a.puan);
  const [first, second] = adaylar;
  if (!first) return { adaylar, oneri: null, guven: 'dusuk' };
  const leads = first.puan - (second?.puan ?? 0) >= CLEAR_LEAD;
  const guven =
    first.puan >= YUKSEK_GUVEN_ESIGI && leads ? 'yuksek' : first.puan >= ORTA_GUVEN_ESIGI ? 'orta' : 'dusuk';
  return { adaylar, oneri: first.kod, guven };
}
