/**
 * Lists the kinds of partial VAT withholding and builds the ledger code under which the fraction
 * of each is stored. The two helpers differ only in the `hizmet` flag, which tells services from
 * deliveries of goods. Their type parameter, together with `as const`, keeps each `kod` as a
 * literal type, so code elsewhere can name one kind and have the compiler check it. The fractions
 * are left out of the list: a calculation finds the kind by its `kod`, then reads the rate from
 * the ledger.
 */
const hizmet = <Kod extends string>(kod: Kod, tebligBolumu: string, ad: string) => ({
  kod,
  ad,
  tebligBolumu,
  hizmet: true,
});
const teslim = <Kod extends string>(kod: Kod, tebligBolumu: string, ad: string) => ({
  kod,
  ad,
  tebligBolumu,
  hizmet: false,
});

/** The kinds of partial VAT withholding, by their sections in the general communiqué. The ledger holds their fractions. */
export const KDV_TEVKIFAT_TURLERI = [
  hizmet(
    'YAPIM_MUHENDISLIK',
    'I/C-2.1.3.2.1',
    'Yapım işleriyle birlikte ifa edilen mühendislik-mimarlık ve etüt-proje hizmetleri',
  ),
  hizmet('ETUT_PLAN_PROJE', 'I/C-2.1.3.2.2', 'Etüt, plan-proje, danışmanlık, denetim ve benzeri hizmetler'),
  hizmet(
    'BAKIM_ONARIM',
    'I/C-2.1.3.2.3',
    'Makine, teçhizat, demirbaş ve taşıtlara ait tadil, bakım ve onarım hizmetleri',
  ),
  hizmet('YEMEK_ORGANIZASYON', 'I/C-2.1.3.2.4', 'Yemek servis ve organizasyon hizmetleri'),
  hizmet('ISGUCU_TEMIN', 'I/C-2.1.3.2.5', 'İşgücü temin hizmetleri (özel güvenlik dâhil)'),
  hizmet('YAPI_DENETIM', 'I/C-2.1.3.2.6', 'Yapı denetim hizmetleri'),
  hizmet(
    'FASON_TEKSTIL',
    'I/C-2.1.3.2.7',
    'Fason tekstil ve konfeksiyon işleri, çanta ve ayakkabı dikim işleri',
  ),
  hizmet(
    'TURISTIK_MUSTERI',
    'I/C-2.1.3.2.8',
    'Turistik mağazalara verilen müşteri bulma ve götürme hizmetleri',
  ),
  hizmet('SPOR_KULUBU', 'I/C-2.1.3.2.9', 'Spor kulüplerinin yayın, reklam ve isim hakkı gelirleri'),
  hizmet('TEMIZLIK_BAHCE', 'I/C-2.1.3.2.10', 'Temizlik, çevre ve bahçe bakım hizmetleri'),
  hizmet('YUK_TASIMA', 'I/C-2.1.3.2.11', 'Yük taşımacılığı hizmeti'),
  hizmet('SERVIS_TASIMA', 'I/C-2.1.3.2.11', 'Servis taşımacılığı hizmeti'),
  hizmet('BASKI_BASIM', 'I/C-2.1.3.2.12', 'Her türlü baskı ve basım hizmetleri'),
  hizmet('DIGER_HIZMET', 'I/C-2.1.3.2.13', 'Diğer hizmetler'),
  hizmet('TICARI_REKLAM', 'I/C-2.1.3.2.15', 'Ticari reklam hizmetleri'),
  teslim('KULCE_METAL', 'I/C-2.1.3.3.1', 'Külçe metal teslimleri'),
  teslim('BAKIR_CINKO', 'I/C-2.1.3.3.2', 'Bakır, çinko, alüminyum ve kurşun ürünlerinin teslimi'),
  teslim('HURDA_ATIK', 'I/C-2.1.3.3.3', 'Hurda ve atık teslimi'),
  teslim('HURDADAN_HAMMADDE', 'I/C-2.1.3.3.4', 'Hurda ve atıklardan elde edilen hammadde teslimi'),
  teslim('PAMUK_TIFTIK', 'I/C-2.1.3.3.5', 'Pamuk, tiftik, yün, yapağı ile ham post ve deri teslimleri'),
  teslim('AGAC_ORMAN', 'I/C-2.1.3.3.6', 'Ağaç ve orman ürünleri teslimi'),
  teslim('DIGER_TESLIM', 'I/C-2.1.3.3.7', 'Diğer teslimler'),
  teslim('DEMIR_CELIK', 'I/C-2.1.3.3.8', 'Demir-çelik ürünlerinin teslimi'),
] as const;

/**
 * YUK_TASIMA becomes KDV_TEVKIFAT_YUK_TASIMA. Renaming a `kod` therefore also changes the key its
 * rate is looked up by. Any string is accepted, with no check that the kind exists.
 */
export const kdvTevkifatKodu = (kod: string): string => `KDV_TEVKIFAT_${kod}`;
