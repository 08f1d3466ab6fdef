import { normalizeImportText } from '../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../sheets/sheet.ts';
import { foldChars } from '../../text/folding.ts';
import { FILLER } from './ordinary-words.ts';

/** "Gecikme zamlı" is a debt that was paid with its surcharge. */
const FINE =
  /\b(?:gec(?:ikme)? (?:zam(?!li\b)\w*(?: (?:ve )?faiz\w*)?|faizi|faizleri|ceza(?!li\b)\w*)|(?:pismanlik|tecil) (?:zam\w*|faizi|faizleri)|ceza(?:si|lari|lar)?|usulsuzluk|vergi ziyai|(?:hgs|ogs|kopru|otoyol|gecis) ihlal\w*|ipc)\b/g;
/** The rest of the words that name it; a contract has fines and interest, too. */
const PUBLIC_DEBT =
  /^(?:katma|vergi\w*|dairesi|maliye|gib|gelir|kurumlar|gecici|damga|muhtasar|muhsgk|beyan\w*|bildirge\w*|bildirim\w*|ihbarname\w*|babs|ba|bs|iskur|gumruk|kvkk|isg|karayol\w*|otoban|stopaj\w*|mtv|kdv|sgk|ssk|bag|bagkur|prim\w*|trafik|idari|para|usulsuzluk|ziyai?|ihlal\w*|hgs|ogs|kacak|radar|resim|harc\w*|cevre|emlak|temizlik|reklam|gecis|hiz|park|belediye|zabita|polis|jandarma|emniyet|tonaj|istiap|takogra[fv]\w*|muayene\w*|tasdik\w*|gurultu|isgal\w*|mudurlu[kg]\w*|bakanli[kg]\w*|kaymakamli[kg]\w*|valili[kg]\w*)$/;
const BESIDE_DEBT =
  /^(?:deger|kur|ozel|form|formu|e|defter|uzlasma|fis|belge|kesmeme|duzenlememe|kopru|otoyol|arac\w*|tasit\w*|kamyon\w*|tir|cekici\w*|dorse\w*|(?:mini|oto)bus\w*|oto(?:mobil\w*)?|taksi|motosiklet\w*|plaka\w*|kirmizi|isik|kemer\w*|alkol|yanlis|hatali|gida|tarim|denetim\w*|ticaret|il|ilce|odeme\w*|oden(?:en|di)|gid(?:er\w*)?|taksi[dt]\w*|tutana[kg]\w*|makbuz\w*|ait)$/;
/** "Rekabet Kurumu", "Sermaye Piyasası Kurulu": every fine of theirs is the state's (KVK md. 11/1-d). */
const FINING_AUTHORITY =
  /\b(?:(?:[a-z]+ ){1,4}kur(?:um|ul)u\w*|spk|bddk|epdk|btk|rtuk|masak) (?=(?:idari )?(?:para )?ceza)/;
const PLATE = /\b\d{2} [a-z]{1,3} \d{2,5}\b/;

/** On a telephone's or the internet's bill (Gider Vergileri K. md. 39). */
const COMMUNICATION_TAX =
  /^(?:odenen )?(?:(?:telefon|gsm|cep|internet|haberlesme) )*(?:ozel iletisim vergi(?:si|leri)|oiv)(?: (?:gider\w*|tutari))?$/;

const TAX = /\b(?:vergi(?:ler|leri|si)?|resim|harc(?:lar|lari|i)?)(?: gider\w*)?$/;
const FINES = /^ceza(?:lar)?(?: gider\w*)?$/;
const PREMIUM = /\bprim(?:i|ler|leri)?$/;

/** "Vergi, Resim, Harç ve Cezalar" or "Denetim ve Ceza Giderleri" mostly hold what may be deducted. */
function namesCostsToo(text: Cell): boolean {
  const partsBy = (separator: RegExp) =>
    foldChars(cellText(text))
      .split(separator)
      .map((part) => part.trim());
  const parts = partsBy(/ ve |[,/&+-]/);
  // A premium itself may be deducted.
  if (partsBy(/ ve |[&+]/).some((part) => PREMIUM.test(part))) return true;
  return (
    parts.some((part) => FINES.test(part)) &&
    (parts.some((part) => TAX.test(part)) || partsBy(/ ve |[&+]/).some((part) => part.search(FINE) < 0))
  );
}

/**
 * What is paid to the state for being late or for an offence lowers no profit (GVK md. 90), whatever a list or its user
 * calls it, nor does the tax on communication.
 */
export function lowersNoProfit(text: Cell): boolean {
  const read = normalizeImportText(text);
  if (COMMUNICATION_TAX.test(read)) return true;
  const folded = read
    .replace(PLATE, ' ')
    .replace(FINING_AUTHORITY, 'idari ')
    .replace(/\b(?:gec (?=beyan|bildir)|fatura (?=kesmeme|duzenlememe))/, ' ')
    .replace(/\b(?:asiri|fazla) yuk\b/, 'tonaj');
  const fines = folded.match(FINE);
  if (!fines) return false;
  const words = folded.replace(FINE, ' ').split(' ').filter(Boolean);
  const isPublic = (word: string) => PUBLIC_DEBT.test(word);
  return (
    words.every((word) => isPublic(word) || BESIDE_DEBT.test(word) || FILLER.test(word)) &&
    // A contract's fine names its contract, a plain "Ceza" is the state's.
    (fines.some((fine) => !/^gec(?:ikme)? (?:faiz|ceza)/.test(fine)) || words.some(isPublic)) &&
    !namesCostsToo(text)
  );
}
