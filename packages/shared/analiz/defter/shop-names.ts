// What a name ends with tells what its bearer is: "Emanet Çiçekçilik" sells flowers and keeps nobody's money.

/** No money is lent or kept for these: a car's loan and an office's deposit have them in front. */
const SHOP =
  '(?!banka)\\w+c[iu]l[iu]k|yayin(?:lari|evi)|kitabevi|kirtasiye|kultur sanat|tekstil|giyim|gida|insaat|otomotiv|matbaa(?:si)?|turizm|lojistik|sigorta|danismanlik|petrol|ticaret|toptan|demir|celik|metal|boru|hirdavat|nalburiye|plastik|kimya|ambalaj|nakliyat|tarim|medikal|reklam|baharat|kuruyemis|market(?:i|leri?)?|[ck]afe|kebap|mutfak|lokanta(?:si)?|restoran[i]?|pastane(?:si)?|bufe(?:si)?|magazasi|mobilya(?:si)?|antika|(?:kayit )?burosu|oto$';
const CALLED_AS_MONEY = new RegExp(
  `\\b(?:(?:yapi )?kredi|emanet(?:ler)?|depozito|teminat|(?:anne|baba|kardes)[iu]?m) (?:${SHOP})\\b|^(?:borc|taksit|miras) (?:${SHOP})\\b`,
  'g',
);

/** A folded text without the names of shops that have a word of money or of one's family in them. */
export const withoutShops = (folded: string): string => folded.replace(CALLED_AS_MONEY, ' ');
