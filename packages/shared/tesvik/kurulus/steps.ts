/*
 * Holds the checklist of every kind of process as plain data, with the conditions under which a
 * step falls away. plannedSteps in plan.ts picks the templates of a kind, keeps their order and
 * tests skipWhen and then forIncentives against the wizard's answers. A step that is ruled out
 * stays in the plan as 'uygulanmaz' with a note, the others begin as 'bekliyor'. The plan takes
 * over only key, area and title; the remaining texts are found again by key through
 * kurulusStepTemplate.
 */
import type { KurulusArea, KurulusKind } from './vocabulary.ts';

/**
 * The starting state follows from the note alone: plannedSteps sets 'uygulanmaz' when it has found
 * a note, so a skipWhen with an empty note would leave its step at 'bekliyor' even when the answer
 * matches. For a merkez_nakli with otherRegistry 'hayir', sicil-kayit-belgesi starts as
 * 'uygulanmaz' with its note; with 'evet' or no answer it starts as 'bekliyor' with a null note.
 * skipWhen is tested first, so its note would win over the fixed one for forIncentives if a
 * template had both; none here does.
 */
export interface KurulusStepTemplate {
  /**
   * Must be unique, since the lookup below returns the first match. A planned step carries it as
   * stepKey, its only sure way back to the detail and the evidence hint, so after a renaming a
   * step planned under the old key finds no template. The prefix is no substitute for the area:
   * 'ebelge-basvuru' belongs to 'e_belge'.
   */
  key: string;
  /**
   * A template may serve several kinds, and its skipWhen then applies to all of them. Where a
   * wizard doesn't ask for that field, the answer is read as an empty string, matches nothing in
   * oneOf and the step stays. Before taking a kind out, check that it keeps a step in every area,
   * as the tests demand: sgk-ortak, for one, is the only 'sgk' step of sermaye_artirimi.
   */
  kinds: readonly KurulusKind[];
  /**
   * Typed by the keys of KURULUS_AREA_LABELS, so a misspelt area doesn't compile. The templates
   * below are grouped by area in the same order as those labels, and a new step belongs within its
   * group, because plannedSteps doesn't sort.
   */
  area: KurulusArea;
  /**
   * Copied into the planned step, so a plan that is already made keeps its title when the wording
   * changes here. Titles are instructions without a full stop at the end, unlike the details.
   */
  title: string;
  /**
   * Not part of a planned step; whoever shows it reads it from the template, so a change here also
   * reaches steps planned earlier. The texts name no amounts, fees or numbers of days but tell the
   * user to determine them, in keeping with KURULUS_DISCLAIMER.
   */
  detail: string;
  /** What proves that the step is done. */
  evidenceHint: string;
  /** The wizard's answer by which the step doesn't apply, and the reason that is noted then. */
  skipWhen?: { field: string; oneOf: readonly string[]; note: string };
  /** It doesn't apply where no incentive is in question. */
  forIncentives?: true;
}

/**
 * Shared by sgk-isyeri and sgk-nakil, whose kinds don't overlap, so a process meets it at most
 * once. Only 'hayir' rules the step out; an open answer keeps it. sgk-ortak leaves it out on
 * purpose of its content: owners and partners have to be checked even where nobody is employed, so
 * it asks for newPartner instead. The const assertion makes oneOf a readonly tuple, which the
 * readonly array of the template accepts.
 */
const NO_STAFF = {
  field: 'hasEmployees',
  oneOf: ['hayir'],
  note: 'Sihirbazda çalışan olmadığı belirtildi.',
} as const;
/**
 * Concerns incentives that are still to be applied for, and so the three kinds that
 * tesvik-uygunluk serves. Incentives a company already has are the matter of forIncentives, which
 * looks at the planned questions instead of a single answer. Whoever leaves the question open
 * keeps the step, and with it the warning that spending before the application isn't counted.
 */
const NO_INCENTIVE_PLANNED = {
  field: 'incentivePlanned',
  oneOf: ['hayir'],
  note: 'Sihirbazda teşvik ya da destek başvurusu planlanmadığı belirtildi.',
} as const;

/** In the order in which they are done. */
export const KURULUS_STEP_TEMPLATES: readonly KurulusStepTemplate[] = [
  {
    key: 'sicil-unvan',
    kinds: ['sahis_isletmesi', 'sermaye_sirketi'],
    area: 'sicil',
    title: 'Ticaret unvanını belirleyin',
    detail: 'Unvanın başkasınca kullanılmadığını MERSİS üzerinden sorgulayın.',
    evidenceHint: 'MERSİS unvan sorgusunun tarihi ya da çıktısı',
    skipWhen: {
      field: 'activity',
      oneOf: ['esnaf', 'serbest_meslek'],
      note: 'Sihirbazda tacir olmadığı belirtildi; ticaret unvanı aranmaz.',
    },
  },
  {
    key: 'sicil-sozlesme',
    kinds: ['sermaye_sirketi'],
    area: 'sicil',
    title: 'Şirket sözleşmesini hazırlayın ve onaylatın',
    detail:
      'Sözleşmeyi MERSİS’te hazırlayın; kurucuların imzalarını ticaret sicili müdürlüğünde ya da noterde onaylatın.',
    evidenceHint: 'MERSİS başvuru numarası',
  },
  {
    key: 'sicil-sermaye-odemesi',
    kinds: ['sermaye_sirketi', 'sermaye_artirimi'],
    area: 'sicil',
    title: 'Nakdi sermayenin ödenmesi gereken bölümünü yatırın',
    detail:
      'Tescilden önce ödenmesi gereken bölümü şirket türüne ve sözleşmeye göre belirleyin; ödemeyi banka yazısıyla belgeleyin.',
    evidenceHint: 'Banka yazısı ya da dekont',
    skipWhen: {
      field: 'capitalSource',
      oneOf: ['ayni', 'ic_kaynak'],
      note: 'Sihirbazda sermayenin nakit konulmadığı belirtildi.',
    },
  },
  {
    key: 'sicil-ayni-sermaye',
    kinds: ['sermaye_sirketi', 'sermaye_artirimi'],
    area: 'sicil',
    title: 'Ayni sermayeye değer biçtirin',
    detail: 'Değeri mahkemenin atadığı bilirkişi belirler (TTK md. 343); raporu sicil başvurusuna ekleyin.',
    evidenceHint: 'Bilirkişi raporunun tarihi ve dosya numarası',
    skipWhen: {
      field: 'capitalSource',
      oneOf: ['nakdi', 'ic_kaynak'],
      note: 'Sihirbazda ayni sermaye konulmadığı belirtildi.',
    },
  },
  {
    key: 'sicil-ic-kaynak',
    kinds: ['sermaye_artirimi'],
    area: 'sicil',
    title: 'Sermayeye eklenecek iç kaynağı raporlatın',
    detail:
      'Kaynağın bilançoda gerçekten bulunduğunu ve sermayeye eklenebildiğini denetçi, YMM ya da SMMM raporuyla belgeleyin (Ticaret Sicili Yönetmeliği md. 73 ve 94). Son bilançonun onaylandığını ve yönetim organının yazılı beyanını da ekleyin (TTK md. 462).',
    evidenceHint: 'Raporun tarihi ve sayısı',
    skipWhen: {
      field: 'capitalSource',
      oneOf: ['nakdi', 'ayni'],
      note: 'Sihirbazda iç kaynak kullanılmadığı belirtildi.',
    },
  },
  {
    key: 'sicil-yapi-belgeleri',
    kinds: ['tur_degisikligi'],
    area: 'sicil',
    title: 'Tür değiştirme planını ve raporunu hazırlayın',
    detail: 'Planı, yeni şirketin sözleşmesini ve yönetim organının raporunu hazırlayın (TTK md. 185-186).',
    evidenceHint: 'Tür değiştirme planının tarihi',
  },
  {
    key: 'sicil-birlesme-belgeleri',
    kinds: ['birlesme_bolunme'],
    area: 'sicil',
    title: 'Sözleşmeyi ya da planı ve raporu hazırlayın',
    detail:
      'Birleşmede birleşme sözleşmesi (TTK md. 145-147), bölünmede bölünme sözleşmesi ya da planı ve raporu (TTK md. 166-169) gerekir.',
    evidenceHint: 'Sözleşmenin ya da planın tarihi',
  },
  {
    key: 'sicil-alacakli-ilani',
    kinds: ['birlesme_bolunme'],
    area: 'sicil',
    title: 'İnceleme hakkını ve alacaklılara çağrıyı ilan edin',
    detail: 'Ortakların inceleme hakkını ve alacaklılara yapılacak çağrıyı Kanunda yazılı biçimde ilan edin.',
    evidenceHint: 'Ticaret Sicili Gazetesi’nin tarihi ve sayısı',
  },
  {
    key: 'sicil-karar',
    kinds: ['sube', 'merkez_nakli', 'tur_degisikligi', 'birlesme_bolunme', 'sermaye_artirimi'],
    area: 'sicil',
    title: 'Yetkili organın kararını alın',
    detail:
      'Kararı hangi organın hangi çoğunlukla alacağını Türk Ticaret Kanunu’ndan ve şirket sözleşmesinden kontrol edin.',
    evidenceHint: 'Kararın tarihi ve numarası',
  },
  {
    key: 'sicil-kayit-belgesi',
    kinds: ['merkez_nakli'],
    area: 'sicil',
    title: 'Eski sicil müdürlüğündeki kayıtları aldırın',
    detail: 'Yeni merkez başka bir müdürlüğün çevresindeyse sicil kayıtları oradan getirtilir.',
    evidenceHint: 'Sicil tasdiknamesinin tarihi ve sayısı',
    skipWhen: {
      field: 'otherRegistry',
      oneOf: ['hayir'],
      note: 'Sihirbazda sicil müdürlüğünün değişmediği belirtildi.',
    },
  },
  {
    key: 'sicil-tescil',
    kinds: [
      'sahis_isletmesi',
      'sermaye_sirketi',
      'sube',
      'merkez_nakli',
      'tur_degisikligi',
      'birlesme_bolunme',
      'sermaye_artirimi',
    ],
    area: 'sicil',
    title: 'Tescil ve ilanı tamamlayın',
    detail: 'Tacirler ticaret siciline, esnaf esnaf siciline kaydolur. İlan metnini karar ile karşılaştırın.',
    evidenceHint: 'Sicil gazetesinin tarihi ve sayısı ya da sicil kayıt numarası',
    skipWhen: {
      field: 'activity',
      oneOf: ['serbest_meslek'],
      note: 'Sihirbazda serbest meslek faaliyeti belirtildi; sicile tescil aranmaz.',
    },
  },
  {
    key: 'vergi-ise-baslama',
    kinds: ['sahis_isletmesi', 'sermaye_sirketi', 'sube'],
    area: 'vergi',
    title: 'İşe başlamayı bildirin ve yoklamayı tamamlayın',
    detail:
      'Şirket kuruluşunda sicil müdürlüğü vergi dairesine bildirir; mükellefiyetin ve vergi türlerinin doğru açıldığını kontrol edin.',
    evidenceHint: 'Vergi levhası ya da yoklama fişinin numarası',
  },
  {
    key: 'vergi-adres',
    kinds: ['merkez_nakli'],
    area: 'vergi',
    title: 'Adres değişikliğini vergi dairesine bildirin',
    detail: 'Yeni adreste yoklama yapılır; vergi levhasını yeni adresle alın.',
    evidenceHint: 'Bildirimin ya da yoklama fişinin numarası',
  },
  {
    key: 'vergi-daire-nakli',
    kinds: ['merkez_nakli'],
    area: 'vergi',
    title: 'Dosyanın yeni vergi dairesine geçişini izleyin',
    detail: 'Açık beyan, ödeme, iade ve tecil işlemlerinin hangi dairede yürüyeceğini yazılı olarak öğrenin.',
    evidenceHint: 'Nakil yazısının tarihi ve sayısı',
    skipWhen: {
      field: 'otherTaxOffice',
      oneOf: ['hayir'],
      note: 'Sihirbazda vergi dairesinin değişmediği belirtildi.',
    },
  },
  {
    key: 'vergi-devir',
    kinds: ['tur_degisikligi', 'birlesme_bolunme'],
    area: 'vergi',
    title: 'Devir hükümlerini ve beyannameleri değerlendirin',
    detail:
      'İşlemin vergisiz devir, bölünme ya da tür değişikliği koşullarını taşıyıp taşımadığını (KVK md. 19 ve 20, GVK md. 81) ve hangi beyannamelerin verileceğini belirleyin.',
    evidenceHint: 'Beyannamenin tahakkuk fişi numarası',
  },
  {
    key: 'vergi-sermaye',
    kinds: ['sermaye_artirimi'],
    area: 'vergi',
    title: 'Artırımın vergisel sonuçlarını değerlendirin',
    detail: 'Sermayeye eklenen her kaynağın vergi doğurup doğurmadığını eklemeden önce belirleyin.',
    evidenceHint: 'Değerlendirme notunun tarihi ya da danışman yazısı',
  },
  {
    key: 'sgk-isyeri',
    kinds: ['sahis_isletmesi', 'sermaye_sirketi', 'sube'],
    area: 'sgk',
    title: 'SGK işyeri dosyasını açtırın',
    detail: 'İlk sigortalı işe başlamadan işyeri bildirgesini ve işe giriş bildirgelerini verin.',
    evidenceHint: 'SGK işyeri sicil numarası',
    skipWhen: NO_STAFF,
  },
  {
    key: 'sgk-nakil',
    kinds: ['merkez_nakli', 'tur_degisikligi', 'birlesme_bolunme'],
    area: 'sgk',
    title: 'Değişikliği SGK’ya bildirin',
    detail: 'Nakil, unvan değişikliği ya da devir için işyeri bildirgesini yenileyin.',
    evidenceHint: 'Bildirgenin evrak numarası',
    skipWhen: NO_STAFF,
  },
  {
    key: 'sgk-ortak',
    kinds: ['sahis_isletmesi', 'sermaye_sirketi', 'sermaye_artirimi'],
    area: 'sgk',
    title: 'Sahip ve ortakların sigortalılığını kontrol edin',
    detail:
      'Kendi adına çalışanların ve sigortalı sayılan ortakların 5510 sayılı Kanun md. 4/1-b tescilini kontrol edin.',
    evidenceHint: 'SGK tescil kaydının tarihi',
    skipWhen: {
      field: 'newPartner',
      oneOf: ['hayir'],
      note: 'Sihirbazda yeni ortak girmediği belirtildi.',
    },
  },
  {
    key: 'defter-acilis',
    kinds: ['sahis_isletmesi', 'sermaye_sirketi'],
    area: 'defter',
    title: 'Defterleri açın',
    detail:
      'Defter türünü belirleyin. Kâğıt defterin açılış onayı, e-Defterin beratı, Defter Beyan Sistemi’nin kaydı gerekir.',
    evidenceHint: 'Onay tarihi ve numarası ya da sistem kaydı',
  },
  {
    key: 'defter-sube',
    kinds: ['sube'],
    area: 'defter',
    title: 'Şube defterlerini açın',
    detail: 'Şube kendi defterini tutacaksa onayını alın ve merkezle birleşme düzenini yazın.',
    evidenceHint: 'Onay tarihi ve numarası',
    skipWhen: {
      field: 'ownBooks',
      oneOf: ['hayir'],
      note: 'Sihirbazda şube kayıtlarının merkez defterinde tutulacağı belirtildi.',
    },
  },
  {
    key: 'defter-gecis',
    kinds: ['merkez_nakli', 'tur_degisikligi', 'birlesme_bolunme'],
    area: 'defter',
    title: 'Defterlerin geçişini belgeleyin',
    detail:
      'Onaylı defterlerin ve e-Defter beratlarının yeni unvan, adres ya da şirketle nasıl süreceğini belirleyin; devirde bilançoyu deftere yazın.',
    evidenceHint: 'Onay ya da beratın tarihi ve numarası',
  },
  {
    key: 'defter-sermaye',
    kinds: ['sermaye_artirimi'],
    area: 'defter',
    title: 'Artırımı defterlere işleyin',
    detail: 'Taahhüt, ödeme ve sermaye kayıtlarını yapın; pay defterini güncelleyin.',
    evidenceHint: 'Yevmiye madde numarası',
  },
  {
    key: 'ebelge-basvuru',
    kinds: ['sahis_isletmesi', 'sermaye_sirketi'],
    area: 'e_belge',
    title: 'e-Belge zorunluluklarını kontrol edin ve başvurun',
    detail:
      'e-Fatura, e-Arşiv, e-İrsaliye, e-Defter ve e-SMM’den hangilerinin zorunlu olduğunu belirleyin; mali mühür ya da e-imza alın.',
    evidenceHint: 'Başvuru onayının tarihi',
  },
  {
    key: 'ebelge-guncelleme',
    kinds: ['sube', 'merkez_nakli', 'tur_degisikligi', 'birlesme_bolunme', 'sermaye_artirimi'],
    area: 'e_belge',
    title: 'e-Belge bilgilerini güncelleyin',
    detail:
      'Unvan, adres, şube ve sermaye bilgisini e-Belge portalında, mali mühürde ve belge tasarımlarında yenileyin.',
    evidenceHint: 'Yeni bilgilerle düzenlenen ilk belgenin numarası',
  },
  {
    key: 'tesvik-uygunluk',
    kinds: ['sahis_isletmesi', 'sermaye_sirketi', 'sube'],
    area: 'tesvik',
    title: 'Harcamadan önce teşvik uygunluğunu sınayın',
    detail: 'Müracaattan önceki harcamalar yatırım teşvikinde hiçbir desteğe esas alınmaz.',
    evidenceHint: 'Ön değerlendirmenin tarihi ya da başvuru numarası',
    skipWhen: NO_INCENTIVE_PLANNED,
  },
  {
    key: 'tesvik-bildirim',
    kinds: ['merkez_nakli', 'tur_degisikligi', 'birlesme_bolunme'],
    area: 'tesvik',
    title: 'Destek veren kurumlara değişikliği bildirin',
    detail: 'Teşvik devamı sorularındaki her belge ve destek için kurumun yazısını isteyin.',
    evidenceHint: 'Kurum yazılarının tarihleri ve sayıları',
    forIncentives: true,
  },
  {
    key: 'tesvik-nakdi-artirim',
    kinds: ['sermaye_artirimi'],
    area: 'tesvik',
    title: 'Nakdi sermaye artırımı indirimini değerlendirin',
    detail: 'İndirimin koşullarını ve oranını KVK md. 10/1-ı’ya göre kontrol edin.',
    evidenceHint: 'Hesaplamanın tarihi ve tescil belgesi',
    skipWhen: {
      field: 'capitalSource',
      oneOf: ['ayni', 'ic_kaynak'],
      note: 'Sihirbazda nakdi artırım olmadığı belirtildi.',
    },
  },
];

/**
 * Compares keys exactly, one template after another. An unknown key, such as that of a template
 * since removed, gives undefined, which the caller must handle. For 'sicil-kayit-belgesi' it
 * returns the template with the hint about the registry certificate, which the planned step itself
 * lacks.
 */
export const kurulusStepTemplate = (key: string): KurulusStepTemplate | undefined =>
  KURULUS_STEP_TEMPLATES.find((template) => template.key === key);
