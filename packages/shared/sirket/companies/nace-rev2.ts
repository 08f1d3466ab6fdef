/** A section of NACE Rev. 2 with its two-digit divisions, as TÜİK names them. */
interface NaceSection {
  /**
   * One capital letter for a section. A division's code is two digits kept as text, so that "01"
   * doesn't lose its zero.
   */
  code: string;
  name: string;
  /**
   * In the order of the table, which is also the order in which the lookups below go through them.
   */
  divisions: { code: string; name: string }[];
}

/**
 * Each line holds a code, one space and a name. A letter opens a section, and the numbered lines
 * after it belong to that section until the next letter, so the order of lines carries meaning: a
 * division moved below another letter changes what naceSectionOf answers. The numbers have gaps,
 * such as 04 and 34, for which both lookups give null.
 */
const TABLE = `
A Tarım, ormancılık ve balıkçılık
01 Bitkisel ve hayvansal üretim ile avcılık ve ilgili hizmet faaliyetleri
02 Ormancılık ile endüstriyel ve yakacak odun üretimi
03 Balıkçılık ve su ürünleri yetiştiriciliği
B Madencilik ve taş ocakçılığı
05 Kömür ve linyit çıkartılması
06 Ham petrol ve doğal gaz çıkarımı
07 Metal cevherleri madenciliği
08 Diğer madencilik ve taş ocakçılığı
09 Madenciliği destekleyici hizmet faaliyetleri
C İmalat
10 Gıda ürünlerinin imalatı
11 İçeceklerin imalatı
12 Tütün ürünleri imalatı
13 Tekstil ürünlerinin imalatı
14 Giyim eşyalarının imalatı
15 Deri ve ilgili ürünlerin imalatı
16 Ağaç, ağaç ürünleri ve mantar ürünleri imalatı (mobilya hariç)
17 Kağıt ve kağıt ürünlerinin imalatı
18 Kayıtlı medyanın basılması ve çoğaltılması
19 Kok kömürü ve rafine edilmiş petrol ürünleri imalatı
20 Kimyasalların ve kimyasal ürünlerin imalatı
21 Temel eczacılık ürünlerinin ve eczacılığa ilişkin malzemelerin imalatı
22 Kauçuk ve plastik ürünlerin imalatı
23 Diğer metalik olmayan mineral ürünlerin imalatı
24 Ana metal sanayii
25 Fabrikasyon metal ürünleri imalatı (makine ve teçhizat hariç)
26 Bilgisayarların, elektronik ve optik ürünlerin imalatı
27 Elektrikli teçhizat imalatı
28 Başka yerde sınıflandırılmamış makine ve ekipman imalatı
29 Motorlu kara taşıtı, treyler (römork) ve yarı treyler (yarı römork) imalatı
30 Diğer ulaşım araçlarının imalatı
31 Mobilya imalatı
32 Diğer imalatlar
33 Makine ve ekipmanların kurulumu ve onarımı
D Elektrik, gaz, buhar ve iklimlendirme üretimi ve dağıtımı
35 Elektrik, gaz, buhar ve iklimlendirme üretimi ve dağıtımı
E Su temini; kanalizasyon, atık yönetimi ve iyileştirme faaliyetleri
36 Suyun toplanması, arıtılması ve dağıtılması
37 Kanalizasyon
38 Atığın toplanması, ıslahı ve bertarafı faaliyetleri; maddelerin geri kazanımı
39 İyileştirme faaliyetleri ve diğer atık yönetimi hizmetleri
F İnşaat
41 Bina inşaatı
42 Bina dışı yapıların inşaatı
43 Özel inşaat faaliyetleri
G Toptan ve perakende ticaret; motorlu kara taşıtlarının ve motosikletlerin onarımı
45 Motorlu kara taşıtlarının ve motosikletlerin toptan ve perakende ticareti ile onarımı
46 Toptan ticaret (motorlu kara taşıtları ve motosikletler hariç)
47 Perakende ticaret (motorlu kara taşıtları ve motosikletler hariç)
H Ulaştırma ve depolama
49 Kara taşımacılığı ve boru hattı taşımacılığı
50 Su yolu taşımacılığı
51 Hava yolu taşımacılığı
52 Taşımacılık için depolama ve destekleyici faaliyetler
53 Posta ve kurye faaliyetleri
I Konaklama ve yiyecek hizmeti faaliyetleri
55 Konaklama
56 Yiyecek ve içecek hizmeti faaliyetleri
J Bilgi ve iletişim
58 Yayımcılık faaliyetleri
59 Sinema filmi, video ve televizyon programları yapımcılığı, ses kaydı ve müzik yayımlama faaliyetleri
60 Programcılık ve yayıncılık faaliyetleri
61 Telekomünikasyon
62 Bilgisayar programlama, danışmanlık ve ilgili faaliyetler
63 Bilgi hizmet faaliyetleri
K Finans ve sigorta faaliyetleri
64 Finansal hizmet faaliyetleri (sigorta ve emeklilik fonları hariç)
65 Sigorta, reasürans ve emeklilik fonları (zorunlu sosyal güvenlik hariç)
66 Finansal hizmetler ile sigorta faaliyetleri için yardımcı faaliyetler
L Gayrimenkul faaliyetleri
68 Gayrimenkul faaliyetleri
M Mesleki, bilimsel ve teknik faaliyetler
69 Hukuk ve muhasebe faaliyetleri
70 İdare merkezi faaliyetleri; idari danışmanlık faaliyetleri
71 Mimarlık ve mühendislik faaliyetleri; teknik test ve analiz faaliyetleri
72 Bilimsel araştırma ve geliştirme faaliyetleri
73 Reklamcılık ve piyasa araştırması
74 Diğer mesleki, bilimsel ve teknik faaliyetler
75 Veterinerlik hizmetleri
N İdari ve destek hizmet faaliyetleri
77 Kiralama ve leasing faaliyetleri
78 İstihdam faaliyetleri
79 Seyahat acentesi, tur operatörü ve diğer rezervasyon hizmetleri ile ilgili faaliyetler
80 Güvenlik ve soruşturma faaliyetleri
81 Binalar ile ilgili hizmetler ve çevre düzenlemesi faaliyetleri
82 Büro yönetimi, büro destek ve iş destek faaliyetleri
O Kamu yönetimi ve savunma; zorunlu sosyal güvenlik
84 Kamu yönetimi ve savunma; zorunlu sosyal güvenlik
P Eğitim
85 Eğitim
Q İnsan sağlığı ve sosyal hizmet faaliyetleri
86 İnsan sağlığı hizmetleri
87 Yatılı bakım faaliyetleri
88 Barınacak yer sağlanmaksızın verilen sosyal hizmetler
R Kültür, sanat, eğlence, dinlence ve spor
90 Yaratıcı sanatlar, gösteri sanatları ve eğlence faaliyetleri
91 Kütüphaneler, arşivler, müzeler ve diğer kültürel faaliyetler
92 Kumar ve müşterek bahis faaliyetleri
93 Spor faaliyetleri, eğlence ve dinlence faaliyetleri
S Diğer hizmet faaliyetleri
94 Üye olunan kuruluşların faaliyetleri
95 Bilgisayarların, kişisel eşyaların ve ev eşyalarının onarımı
96 Diğer hizmet faaliyetleri
T Hanehalklarının işverenler olarak faaliyetleri
97 Ev içi çalışan personelin işverenleri olarak hanehalklarının faaliyetleri
98 Hanehalkları tarafından kendi kullanımlarına yönelik olarak üretilen mal ve hizmetler
U Uluslararası örgütler ve temsilciliklerinin faaliyetleri
99 Uluslararası örgütler ve temsilciliklerinin faaliyetleri
`;

/**
 * Reads the table in one pass, with the section pushed last as the open one. "C İmalat" pushes
 * section C without divisions; "10 Gıda ürünlerinin imalatı" is then appended to it as code "10"
 * with the rest as its name.
 */
function readTable(): NaceSection[] {
  const sections: NaceSection[] = [];
  // The template literal begins and ends with a line break. Without the trim, the empty last line
  // would become a division with an empty code and name under section U.
  for (const line of TABLE.trim().split('\n')) {
    // Only the first space separates, because names contain spaces too. In "01 Bitkisel ve …" it
    // is at index 2, so the code is "01" and the name starts at index 3.
    const space = line.indexOf(' ');
    const entry = { code: line.slice(0, space), name: line.slice(space + 1) };
    // The test looks at the code alone, as names hold capitals as well. Each section gets a new
    // divisions array of its own; a numbered line before any letter would be dropped silently.
    if (/[A-Z]/.test(entry.code)) sections.push({ ...entry, divisions: [] });
    else sections.at(-1)?.divisions.push(entry);
  }
  return sections;
}

/**
 * Read once when the module loads. The type keeps callers from adding or removing sections, but
 * the divisions inside stay mutable, and a later change to them would not reach the map of names
 * below.
 */
export const NACE_REV2_SECTIONS: readonly NaceSection[] = readTable();

/**
 * Maps a division's code to its name, so it must be built after the sections. Letters are not
 * keys: naceNameOf("C") is null. That lookup cuts its argument to two characters, so "62.01.01"
 * finds division 62, whereas naceSectionOf compares the whole text and finds a section for "62"
 * but not for "62.01".
 */
const divisionNames = new Map(
  NACE_REV2_SECTIONS.flatMap(({ divisions }) => divisions.map(({ code, name }) => [code, name] as const)),
);

/** The letter of the section under which a division stands. */
export const naceSectionOf = (division: string): string | null =>
  NACE_REV2_SECTIONS.find(({ divisions }) => divisions.some(({ code }) => code === division))?.code ?? null;

/** The name of the division to which a code belongs. */
export const naceNameOf = (code: string): string | null => divisionNames.get(code.slice(0, 2)) ?? null;
