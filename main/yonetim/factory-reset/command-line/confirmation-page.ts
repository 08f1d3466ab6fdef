/*
 * Builds the HTML of the reset confirmation and of the small status page as complete strings.
 * Style and script are read once when the module loads and are embedded in the text, so the
 * finished page refers to no other file. Paths and item names pass through one escaping function
 * before they are inserted.
 */
import { readFileSync } from 'node:fs';
import { FABRIKA_SIFIRLA_ONAY_METNI } from '#shared/yonetim/factory-reset/confirmation.ts';

/**
 * Resolved against this module and read synchronously, so a missing file makes the import itself
 * fail.
 */
const STYLE = readFileSync(new URL('./page.css', import.meta.url), 'utf8');
const SCRIPT = readFileSync(new URL('./page.js', import.meta.url), 'utf8');

export interface OnaySayfasi {
  veriKlasoru: string;
  pencereKlasoru: string;
  varsayilanYedek: string;
  taninmayanOgeler: readonly string[];
  yedekBulutta: boolean;
  veriBulutta: boolean;
  silinecekler: readonly string[];
  silinmeyecekler: readonly string[];
}

/**
 * Replaces the four characters in a single pass, so the ampersand of a new reference is not
 * escaped again; a less-than sign becomes character reference 60. Single quotes are left alone, so
 * the result must not go into a single-quoted attribute.
 */
const escaped = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.codePointAt(0)};`);

const list = (items: readonly string[]) =>
  `<ul>${items.map((item) => `<li>${escaped(item)}</li>`).join('')}</ul>`;

/**
 * Inserts the body as it is; whoever builds it has to escape the text in it.
 */
const page = (body: string) =>
  `<!doctype html><html lang="tr"><meta charset="utf-8"><style>${STYLE}</style><body>${body}`;

/** What the user reads and confirms when he resets the program without signing in. */
export function onaySayfasiHtml({
  veriKlasoru,
  pencereKlasoru,
  varsayilanYedek,
  taninmayanOgeler,
  yedekBulutta,
  veriBulutta,
  silinecekler,
  silinmeyecekler,
}: OnaySayfasi): string {
  // The two warnings are independent, and the array holds none, one or both. It also decides below
  // whether the checkbox exists at all.
  const inCloud = [
    veriBulutta && 'Veri klasörü bir bulut eşitleme klasöründe; silinenler buluttan da silinir.',
    yedekBulutta &&
      'Yedek şifresizdir ve bir bulut eşitleme klasörüne alınacak; verileriniz buluta gidebilir.',
  ].filter((text) => text !== false);
  // The confirmation phrase appears in the label and in data-metin from the same constant, so the
  // two cannot differ. The script stands after the form because the fields must exist when it
  // runs.
  return page(`<main>
<h1>Fabrika ayarlarına sıfırla</h1>
<p>Bu işlem geri alınamaz. Önce verinin tam yedeği alınır, sonra program kapanıp ilk kurulumdaki gibi açılır.</p>
<dl><dt>Yedek</dt><dd>${escaped(varsayilanYedek)}</dd><dt>Veri klasörü</dt><dd>${escaped(veriKlasoru)}</dd><dt>Pencere klasörü</dt><dd>${escaped(pencereKlasoru)}</dd></dl>
${inCloud.map((text) => `<p class="warning">${text}</p>`).join('')}
<h2>Silinecekler</h2>${list(silinecekler)}
<h2>Silinmeyecekler</h2>${list(silinmeyecekler)}
${taninmayanOgeler.length ? `<h2>Veri klasöründe kalacak başka öğeler</h2>${list(taninmayanOgeler)}` : ''}
</main>
<form>
${inCloud.length ? '<label class="box"><input type="checkbox" name="bulut">Bulut uyarısını okudum, devam edilsin.</label>' : ''}
<label>Onaylamak için büyük harflerle ${FABRIKA_SIFIRLA_ONAY_METNI} yazın.
<input type="text" name="onay" data-metin="${FABRIKA_SIFIRLA_ONAY_METNI}" autocomplete="off" spellcheck="false" autofocus></label>
<p role="status"></p>
<div class="buttons"><button type="button" name="vazgec">Vazgeç</button><button class="danger" name="sifirla">Yedekle ve sıfırla</button></div>
</form><script>${SCRIPT}</script>`);
}

/** Tells what the program is doing while it has no window yet. */
export const durumSayfasiHtml = (text: string): string =>
  page(`<main><p role="status">${escaped(text)}</p></main>`);
