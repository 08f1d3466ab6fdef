// Who sells mostly to households: an owner's invoices for himself stand among those of his business, without a word of what he bought.

interface Seller {
  /** Of a firm's folded name. */
  named: RegExp;
  /** The digits of the NACE codes of those who need it for their trade. */
  trades: RegExp;
  /** Many firms have such a word in their names beside that of their own trade: "Ak Gıda Turizm İnşaat". */
  isVague?: true;
}

const HOUSEHOLD_SELLERS: readonly Seller[] = [
  {
    // Clothes, shoes and jewellery
    named:
      /\b(?:giyim|konfeksiyon|butik|ayakkabi\w*|gelinlik|kuyumcu\w*|mucevher\w*|sarraf\w*|waikiki|lcw|koton|defacto|boyner|vakko|beymen|colin ?s|h ?m hennes\w*|ipekyol|kigili|penti|zara|flo|deichmann|decathlon|nike|adidas)\b/,
    trades: /^(?:1[345]|32[19]|46(?:16|24|4|9)|47(?:19|51|64|7[1-79]|8|9)|9[03]|95|96)/,
  },
  {
    // Schools
    named:
      /\b(?:kolej\w*|okul(?:u|lari|lar)?|ana ?okul\w*|kres\w*|dershane\w*|universite\w*|egitim kurum\w*|ogrenci yurdu)\b/,
    trades: /^(?:4939|4931|5629|85|88)/,
  },
  {
    // Health
    named:
      /\b(?:hastane\w*|tip merkezi|poliklini\w*|dis (?:klini\w*|hekim\w*|sagligi)|agiz ve dis|goz merkezi|optik|gozluk\w*|eczane\w*|acibadem|memorial|dunyagoz|medicana|medical ?park|medipol)\b/,
    trades: /^(?:21|325|4646|4618|477[348]|72|75|8[678])/,
  },
  {
    // Babies and toys
    named: /\b(?:e ?bebek|bebe(?:k|gi|ler)?|oyunca[kg]\w*|toyzz)\b/,
    trades: /^(?:1[345]|324|46[1459]|47(?:19|51|6|7[1-9]|8|9)|85|88|93)/,
  },
  {
    // Beauty and sport
    named:
      /\b(?:kozmeti[kg]\w*|parfum\w*|gratis|watsons|rossmann|sephora|kuafor\w*|guzellik\w*|spor (?:salon\w*|merkez\w*|kulub\w*)|fitness|gym|mac ?fit)\b/,
    trades: /^(?:204|4618|4645|47(?:19|75|8|9)|477[38]|55|59|74|85|86|9[036])/,
  },
  {
    // Pets
    named: /\b(?:veteriner\w*|pet ?shop\w*)\b/,
    trades: /^(?:0|1[01]|46|47(?:1|7[36]|8|9)|75|8[5-8]|93|96)/,
  },
  {
    // Films, music, games and tickets
    named:
      /\b(?:netflix|spotify|disney|blutv|exxen|digiturk|playstation|sinema\w*|dugun salon\w*|biletix|passo)\b/,
    trades: /^(?:46|47[46]|5[5-9]|6[0-3]|7[34]|85|9[036])/,
  },
  {
    // Holidays
    named: /\b(?:turizm|tatil\w*|seyahat\w*|otel\w*|hotel\w*|resort|setur|jolly|ets ?tur)\b/,
    trades: /^(?:49|5[0-25]|5610|79|823)/,
    isVague: true,
  },
  {
    // Food and what else a kitchen needs
    named:
      /\b(?:(?:super|hiper|gross ?)?market(?:ler|leri|cilik|i)?|migros|bim birlesik|a ?101|yeni magazacilik|carrefour\w*|sok marketler|hakmar|kasap\w*|manav\w*|sarkuteri\w*)\b/,
    trades: /^(?:0|1[01]|46(?:1[17]|[23]|9)|47(?:1|2|8|9)|5[56]|8[5-8]|9[36])/,
    isVague: true,
  },
  {
    // A home's furniture and linen
    named:
      /\b(?:mobilya\w*|yata[kg]\w*|hali(?:ci\w*)?|perde\w*|zuccaciye|zucaciye|ev tekstil\w*|ikea|istikbal|bellona|dogtas|yatas|english home|madame coco|karaca)\b/,
    trades: /^(?:13|16|31|41|433|46(?:15|4|9)|47(?:19|5|8|9)|55|68|74|95)/,
    isVague: true,
  },
  {
    // Shops with many branches, whatever else their name tells
    named: /\b(?:magazacilik|magazalari)\b/,
    trades: /^(?:4[67]|55|56)/,
    isVague: true,
  },
];

/** What is bought for a trade, or to be sold: "İş Giyim", "Okul Servisi", "Hastane Malzemeleri". */
const FOR_TRADE =
  /\b(?:is (?:giyim|elbise|kiyafet|guvenli\w*|sagli\w*)|osgb|ortak saglik|fiber|ofis\w*|buro\w*|kirtasiye\w*|malzeme\w*|medikal|ekipman\w*|toptan\w*|ambalaj\w*|servis\w*|tasima\w*|yazilim\w*|danisman\w*|musavir\w*|reklam\w*|matbaa\w*|tabela\w*|makin[ae]\w*|sigorta\w*)\b/;
const OF_OTHER_TRADE =
  /\b(?:yapi|insaat|tesisat\w*|boya|seramik|parke|kereste|oto\w*|nalbur\w*|hirdavat\w*|boru|elektri[kg]\w*|elektronik|tekno\w*|bilgisayar\w*|enerji|petrol\w*|akaryakit|nakliy\w*|lojistik|kargo|temizlik|tarim\w*|raf|koctas|bauhaus|metro gross\w*|tekzen|teknosa|gida (?!market))/;

const TOBACCO = /\b(?:tutun\w*|sigara\w*|tekel)\b/;
/** By their NACE codes kiosks, shops and hotels; who has none may be one. */
const SELLS_TOBACCO = /^(?:$|12|46[1-3]|47(?:[1289]|62)|5[56])/;

/**
 * Of a firm's folded name; `naceCode` and `buyer` are those of whoever buys there, since his trade may need it: "Optik Göz" buys
 * lenses to sell them.
 */
export function sellsToHouseholds(name: string, naceCode: string | null | undefined, buyer = ''): boolean {
  const code = naceCode?.replace(/\D/g, '') ?? '';
  const all = HOUSEHOLD_SELLERS.filter(({ named }) => named.test(name));
  const clear = all.filter(({ isVague }) => !isVague);
  return (
    all.length > 0 &&
    !FOR_TRADE.test(name) &&
    !(TOBACCO.test(name) && SELLS_TOBACCO.test(code)) &&
    (clear.length > 0 || !OF_OTHER_TRADE.test(name)) &&
    !(clear.length ? clear : all).some(({ trades, named }) =>
      code === '' ? named.test(buyer) : trades.test(code),
    )
  );
}
