import type { Scenario } from '../scene/run-scenario.ts';
import { programdanEkle } from './add-from-program.ts';
import {
  smokeAnalysisStep,
  smokeComparisonCompany,
  smokeHesapStep,
  smokeServiceCompany,
  taranmisBelge,
} from './analysis.ts';
import { beyannameNace, donemselGorunum, dovizDonusumDestegi, hesapRiski } from './analysis-views.ts';
import { donusturucuVeSerit, renkPaleti } from './appearance.ts';
import { smokeAuthGate } from './auth-gate.ts';
import { smokeWp66 } from './backup.ts';
import { bankaHesaplari, ekstreKurallari } from './banks.ts';
import { smokeYatirimStep, smokeYatirimWindow } from './calculators/investment.ts';
import { kayitlardanYevmiye, smokeYevmiye } from './calculators/journal-cards.ts';
import { bordroKayitlari, smokeBordro } from './calculators/payroll.ts';
import { smokeVergiHesapStep } from './calculators/tax.ts';
import { indirimliVergi, kdvSihirbazlari, yarimKalanSihirbaz } from './calculators/wizards.ts';
import { takvimDosyasi } from './calendar-file.ts';
import { smokeWp71 } from './cash-flow.ts';
import {
  altiSutunluMizan,
  donemSecimi,
  paletleRakama,
  secilenDonem,
  sonrakiAcilis,
  unutulanSecim,
} from './context.ts';
import { mutabakatMektuplari, senetler, tahsilatSozleri } from './customers.ts';
import { smokeWp21 } from './data-centre.ts';
import { smokeKaynakStep } from './data-source.ts';
import { smokeKaynakWindow } from './data-source-window.ts';
import { smokeHelp } from './help.ts';
import { faturadanMutabakat, portalFaturasi } from './invoices.ts';
import { listeyeDonus, paletleEkrana, paletleKayda, yardimKonusu, yarimFormdanAyrilma } from './keyboard.ts';
import { smokeAktarimStep } from './legacy-import.ts';
import { smokeWp98 } from './legislation/bulletin.ts';
import { smokeWp97 } from './legislation/impacts.ts';
import { gazeteAnalizi, gunlukDenetim, izlenenKanun } from './legislation/sources.ts';
import { smokeWp95 } from './legislation/stored-law.ts';
import { smokeWp99 } from './legislation/whole.ts';
import { smokeBesleme } from './parameter-feed.ts';
import { smokeParolaKurtarma } from './password-recovery.ts';
import { smokeProfil } from './profile.ts';
import { klasordenFirmalar, klasordenIsletme, klasordenYil } from './program-folder.ts';
import { merkezBankasiKurlari } from './rates.ts';
import { belgeOnizleme, uzunListe, yarimCek } from './real-window.ts';
import { bulguKapatma, topluArsiv, topluSil } from './reasons.ts';
import { surumVeMenu } from './release.ts';
import { analizEkranlari, ekranRaporlari, ozetRaporu, raporPenceresi, yukumlulukRaporu } from './reports.ts';
import { argeIndirimi } from './research-deduction.ts';
import { ikinciCekirdek } from './second-core.ts';
import { sektorKiyasi } from './sector.ts';
import { smokeKurulumSihirbaziWindow } from './setup-wizard.ts';
import { raporPaylasimi } from './sharing.ts';
import { smokeRememberFlow } from './sign-in.ts';
import { smokeDefter } from './single-entry-books.ts';
import { levhaKlasoru, vergiLevhalari } from './tax-plates.ts';
import { geciciSirket } from './temporary-company.ts';
import { ikiYilIkiSira } from './two-years.ts';
import { capturePano, probeLoginRemember, probeSecurity, smokeReports, smokeSearch } from './whole-window.ts';

/**
 * What the self-check plays, in this order: one line for each scenario. Those that need the company "SMK" empty come
 * first, those that fill it after them; the others bring a company of their own.
 */
export const SCENARIOS: readonly Scenario[] = [
  { code: 'capturePano', name: 'yeni şirketin panosu', inWindow: true, run: capturePano },
  { code: 'smokeWp21', name: 'veri merkezi', inWindow: true, run: smokeWp21 },
  { code: 'probeSecurity', name: 'mühürlü pencere', inWindow: true, run: probeSecurity },
  { code: 'smokeSearch', name: 'yardımda arama', inWindow: true, run: smokeSearch },
  { code: 'smokeReports', name: 'rapor dosyaları', inWindow: true, run: smokeReports },
  { code: 'probeLoginRemember', name: 'giriş ekranı', inWindow: true, run: probeLoginRemember },
  { code: 'smokeAnalysisStep', name: 'mizandan tahmine', inWindow: false, run: smokeAnalysisStep },
  { code: 'smokeHesapStep', name: 'kredi hesabı', inWindow: false, run: smokeHesapStep },
  { code: 'smokeKaynakStep', name: 'muhasebe programının sunucusu', inWindow: false, run: smokeKaynakStep },
  { code: 'smokeKaynakWindow', name: 'kaynak ekranları', inWindow: true, run: smokeKaynakWindow },
  {
    code: 'smokeKurulumSihirbaziWindow',
    name: 'kurulum sihirbazı',
    inWindow: true,
    run: smokeKurulumSihirbaziWindow,
  },
  { code: 'smokeAktarimStep', name: 'eski programdan aktarım', inWindow: false, run: smokeAktarimStep },
  { code: 'taranmis-belge', name: 'taranmış belge', inWindow: true, run: taranmisBelge },
  { code: 'smokeComparisonCompany', name: 'iki yılın mizanı', inWindow: false, run: smokeComparisonCompany },
  { code: 'iki-yil', name: 'iki yıl, iki sırada', inWindow: true, run: ikiYilIkiSira },
  { code: 'smokeServiceCompany', name: 'hizmet şirketi', inWindow: false, run: smokeServiceCompany },
  { code: 'smokeRememberFlow', name: 'hatırlanan bilgisayar', inWindow: true, run: smokeRememberFlow },
  { code: 'smokeAuthGate', name: 'giriş kapısının ekranları', inWindow: true, run: smokeAuthGate },
  { code: 'smokeParolaKurtarma', name: 'unutulan parola', inWindow: true, run: smokeParolaKurtarma },
  { code: 'smokeProfil', name: 'profil ve resim', inWindow: true, run: smokeProfil },
  { code: 'smokeHelp', name: 'yardım kitapçığı', inWindow: true, run: smokeHelp },
  { code: 'smokeDefter', name: 'tek taraflı defterler', inWindow: true, run: smokeDefter },
  { code: 'ikinci-cekirdek', name: 'ikinci çekirdek', inWindow: false, run: ikinciCekirdek },
  { code: 'gecici-sirket', name: 'geçici şirket', inWindow: true, run: geciciSirket },
  { code: 'kurlar', name: 'merkez bankası kurları', inWindow: false, run: merkezBankasiKurlari },
  { code: 'smokeWp19', name: 'sürüm notları ve menü', inWindow: true, run: surumVeMenu },
  { code: 'smokeWp35', name: 'rapor paylaşımı', inWindow: true, run: raporPaylasimi },
  { code: 'smokeWp45', name: 'programdan ekleme', inWindow: true, run: programdanEkle },
  { code: 'smokeWp48', name: 'renk paleti', inWindow: true, run: renkPaleti },
  { code: 'smokeWp49', name: 'dönüştürücü ve kur şeridi', inWindow: true, run: donusturucuVeSerit },
  { code: 'smokeWp52', name: 'rapor penceresi', inWindow: true, run: raporPenceresi },
  { code: 'smokeWp53', name: 'seçilen dönem', inWindow: true, run: secilenDonem },
  { code: 'smokeWp55', name: 'ekranların raporları', inWindow: true, run: ekranRaporlari },
  { code: 'smokeWp56', name: 'genel özet raporu', inWindow: true, run: ozetRaporu },
  { code: 'smokeWp64', name: 'analiz ekranları', inWindow: true, run: analizEkranlari },
  { code: 'smokeWp69', name: 'sektör kıyası', inWindow: true, run: sektorKiyasi },
  { code: 'smokeWp72', name: 'beyannameden NACE', inWindow: true, run: beyannameNace },
  { code: 'smokeWp74', name: 'hesap riski ve denetim ekranları', inWindow: true, run: hesapRiski },
  { code: 'smokeWp75', name: 'dönemsel görünüm', inWindow: true, run: donemselGorunum },
  { code: 'smokeWp76', name: 'döviz dönüşüm desteği', inWindow: true, run: dovizDonusumDestegi },
  { code: 'smokeWp83', name: 'yükümlülük raporu', inWindow: false, run: yukumlulukRaporu },
  { code: 'smokeWp84', name: 'sonraki açılışın seçimi', inWindow: true, run: sonrakiAcilis },
  { code: 'smokeWp106', name: 'program klasöründeki firmalar', inWindow: true, run: klasordenFirmalar },
  { code: 'smokeWp107', name: 'klasörden işletme defteri', inWindow: true, run: klasordenIsletme },
  { code: 'smokeWp112', name: 'klasörden firma-yıl', inWindow: true, run: klasordenYil },
  { code: 'mevzuat-denetimi', name: 'günlük mevzuat denetimi', inWindow: false, run: gunlukDenetim },
  { code: 'gazete-analizi', name: 'Gazete’den değişiklik kartına', inWindow: true, run: gazeteAnalizi },
  { code: 'izlenen-kanun', name: 'izlenen kanunun haberleri', inWindow: true, run: izlenenKanun },
  { code: 'smokeWp95', name: 'depodaki kanun', inWindow: true, run: smokeWp95 },
  { code: 'smokeWp97', name: 'mevzuat değişikliğinin etkileri', inWindow: true, run: smokeWp97 },
  { code: 'smokeWp98', name: 'mevzuat araştırması ve bülteni', inWindow: true, run: smokeWp98 },
  { code: 'smokeWp99', name: 'bütün mevzuat ekranları', inWindow: true, run: smokeWp99 },
  { code: 'smokeWp109', name: 'toplu arşive alma', inWindow: true, run: topluArsiv },
  { code: 'smokeWp113', name: 'toplu silme', inWindow: true, run: topluSil },
  { code: 'smokeWp130', name: 'dönem seçimi', inWindow: true, run: donemSecimi },
  { code: 'smokeWp136', name: 'paletten ekrana', inWindow: true, run: paletleEkrana },
  { code: 'smokeWp139', name: 'bulgu kapatma', inWindow: true, run: bulguKapatma },
  { code: 'smokeWp140', name: 'paletten kayda', inWindow: true, run: paletleKayda },
  { code: 'yarim-form', name: 'yarım formdan ayrılma', inWindow: true, run: yarimFormdanAyrilma },
  { code: 'listeye-donus', name: 'listeye dönüş', inWindow: true, run: listeyeDonus },
  { code: 'smokeWp142', name: 'paletten rakama', inWindow: true, run: paletleRakama },
  { code: 'smokeWp143', name: 'unutulan şirket seçimi', inWindow: true, run: unutulanSecim },
  { code: 'smokeWp147', name: 'altı sütunlu mizan', inWindow: false, run: altiSutunluMizan },
  { code: 'smokeWp157', name: 'banka hesapları', inWindow: true, run: bankaHesaplari },
  { code: 'smokeWp162', name: 'yardım konusu', inWindow: true, run: yardimKonusu },
  { code: 'smokeWp166', name: 'vergi takvimi dosyası', inWindow: true, run: takvimDosyasi },
  { code: 'smokeWp168', name: 'cari mutabakat mektupları', inWindow: true, run: mutabakatMektuplari },
  { code: 'smokeWp169', name: 'ekstre kuralları', inWindow: true, run: ekstreKurallari },
  { code: 'smokeWp170', name: 'senetler', inWindow: true, run: senetler },
  { code: 'smokeWp171', name: 'tahsilat sözleri', inWindow: true, run: tahsilatSozleri },
  { code: 'smokeWp172', name: 'faturadan mutabakat', inWindow: true, run: faturadanMutabakat },
  { code: 'smokeWp173', name: 'portal faturası', inWindow: false, run: portalFaturasi },
  { code: 'vergi-levhalari', name: 'vergi levhaları', inWindow: true, run: vergiLevhalari },
  { code: 'levha-klasoru', name: 'levha klasörü', inWindow: false, run: levhaKlasoru },
  { code: 'arge-indirimi', name: 'Ar-Ge projesinden indirime', inWindow: true, run: argeIndirimi },
  { code: 'smokeVergiHesapStep', name: 'binek otomobil gideri', inWindow: false, run: smokeVergiHesapStep },
  { code: 'smokeYatirimStep', name: 'yatırım fizibilitesi', inWindow: false, run: smokeYatirimStep },
  { code: 'smokeYatirimWindow', name: 'yatırım araçları', inWindow: true, run: smokeYatirimWindow },
  { code: 'smokeBordro', name: 'bordro hesapları', inWindow: true, run: smokeBordro },
  { code: 'bordro-kayitlari', name: 'bordro kayıtları', inWindow: true, run: bordroKayitlari },
  { code: 'smokeYevmiye', name: 'önerilen yevmiye kayıtları', inWindow: true, run: smokeYevmiye },
  { code: 'kayitlardan-yevmiye', name: 'kredi ve dövizden yevmiye', inWindow: true, run: kayitlardanYevmiye },
  { code: 'smokeWp79', name: 'yarım kalan sihirbaz', inWindow: true, run: yarimKalanSihirbaz },
  { code: 'smokeWp80', name: 'indirimli kurumlar vergisi', inWindow: true, run: indirimliVergi },
  { code: 'smokeWp90', name: 'KDV istisna sihirbazları', inWindow: true, run: kdvSihirbazlari },
  { code: 'smokeWp71', name: 'ekstreden nakit akışı', inWindow: false, run: smokeWp71 },
  { code: 'smokeWp66', name: 'kurtarma parolalı yedek', inWindow: true, run: smokeWp66 },
  { code: 'smokeBesleme', name: 'yasal parametre paketi', inWindow: true, run: smokeBesleme },
  { code: 'yarimCek', name: 'yarım çek her çıkışta sorulur', inWindow: true, run: yarimCek },
  { code: 'uzunListe', name: 'uzun liste kopyalanır ve aranır', inWindow: true, run: uzunListe },
  { code: 'belgeOnizleme', name: 'müşteri belgeleri pencerede', inWindow: true, run: belgeOnizleme },
];
