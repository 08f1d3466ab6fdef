import { sumsOfSome } from '#shared/data/sums-of-some.ts';
import { addMonths } from '#shared/dates/months.ts';
import { defined } from '#shared/money/defined.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { formatTRY } from '#shared/text/display.ts';
import { farkHesapla, type KarsilastirmaKalemi, toleransTl } from './compare.ts';
import {
  defterYok,
  type Hareket,
  hesapYok,
  para,
  type TurSonucu,
  turuKarsilastir,
  tutarOf,
  type Yon,
} from './kind.ts';

/** The sub-accounts of 360 that are named for the VAT which buyers withhold stand together under this code. */
export const SORUMLU_KDV = '360 KDV-2';

export const BEYAN_MUAVIN_ESLEMELERI = defined(
  [
    {
      beyanTuru: 'kdv1',
      alan: 'matrahMinor',
      anaKod: '600',
      yon: 'alacak',
      etiket: 'KDV matrahı ↔ 600 alacak',
      aciklama:
        'İstisna satışlar, duran varlık satışları, vade ve kur farkı faturaları olağan fark nedenleridir.',
    },
    {
      beyanTuru: 'kdv1',
      alan: 'hesaplananMinor',
      anaKod: '391',
      yon: 'alacak',
      etiket: 'Hesaplanan KDV ↔ 391 alacak',
      aciklama: 'Alış iadelerinin KDV’si ve başka ayda kaydedilen faturalar olağan fark nedenleridir.',
    },
    {
      beyanTuru: 'kdv1',
      alan: 'indirilecekMinor',
      anaKod: '191',
      yon: 'borc',
      etiket: 'İndirilecek KDV ↔ 191 borç',
      aciklama: 'Önceki dönemden devreden KDV, 191 hesabına aktarılmadıysa beyan edilen indirimden düşülür.',
    },
    {
      beyanTuru: 'muhtasar',
      alan: 'toplamMinor',
      anaKod: '360',
      yon: 'alacak',
      etiket: 'Muhtasar vergisi ↔ 360 kesilen vergi',
      aciklama:
        '360 hesabının yalnız ücret, kira, serbest meslek ve gelir vergisi stopajı adını taşıyan alt hesapları sayıldı.',
    },
    {
      beyanTuru: 'kdv2',
      alan: 'odenecekMinor',
      anaKod: SORUMLU_KDV,
      yon: 'alacak',
      etiket: 'KDV-2 ödenecek KDV ↔ 360 sorumlu sıfatıyla KDV',
      aciklama: '360 hesabının yalnız sorumlu sıfatıyla ödenecek KDV adını taşıyan alt hesapları sayıldı.',
    },
  ] as const,
  'Tekdüzen Hesap Planı',
  '1994-01-01',
);
/** Many book the VAT of deliveries for export here, which is reckoned and deferred; so is that of some imports. */
export const ERTELENEN_KDV = '392';
/** Bills of work over several years are declared with each month's sales, and become sales when it is finished. */
export const HAKEDISLER = '350';
type Esleme = (typeof BEYAN_MUAVIN_ESLEMELERI.value)[number];

export interface BeyanTutari extends Pick<Esleme, 'beyanTuru' | 'alan'> {
  ay: string;
  tutarMinor: number | null;
  /** What the month before carried on, where the amount includes it; none when nothing tells it. */
  devralinanMinor?: number | null;
  /** What the ledger proves that it was at least, where nothing tells the whole. */
  enAzDevralinanMinor?: number | undefined;
  /** What by the return's own result was deducted beside the amount. With nothing beside it, it has to include what was carried on. */
  yanindaMinor?: number | undefined;
  /** What the return carries on; less than nothing where tax is to be paid. */
  kalanDevirMinor?: number | undefined;
  /** What is left to pay of the amount: many book no more than that of wages whose tax is waived for research. */
  kalanMinor?: number | undefined;
  /** The return's own stamp duty, which its slip adds to the tax. */
  fisDamgasiMinor?: number | undefined;
  /** No such return is recorded for a month whose other returns are: nothing is wrong as long as the books have no tax for it. */
  kayitYok?: boolean;
  kaynak: SourceRef;
}

interface Muavin {
  kaynak: SourceRef;
  etiket: string;
  /** The months of which it holds entries: a file may lack those of a slow month's first or last days. */
  aylar: readonly string[];
  toplamlar: readonly (Hareket & { ay: string; anaKod: string })[];
  /** What of them was taken back by an opposite entry: it stands on both sides of its account. */
  tersKayitlar?: readonly { ay: string; anaKod: string; tutarMinor: number }[];
  /** What of them a voucher only moved to another of the accounts: it stands on both sides of them, too. */
  aktarilan?: readonly { ay: string; anaKod: string; tutarMinor: number }[];
  /**
   * By a program's vouchers, of 191 and 391: cancelled invoices, which nobody declares, what was moved between sub-accounts,
   * and VAT of returned goods, which is declared on the other side.
   */
  geriAlinanKdv?: readonly { ay: string; anaKod: string; tutarMinor: number; iadeMi: boolean }[];
  /** The months in which 191 took over from 190 what the month before had carried on. */
  devralanAylar?: readonly string[];
  /** Months whose single voucher may hold VAT that came back, which nothing tells from its netting. */
  iadesiBelirsizAylar?: readonly string[];
  /** What buyers withheld beside an invoice's whole VAT: the seller doesn't declare it. */
  tevkifEdilenKdv?: readonly (Hareket & { ay: string })[];
  /** The sub-accounts of 391 on which others keep it: debited with each invoice, and credited once the month is netted. */
  ikiYanliTevkifat?: readonly (Hareket & { ay: string })[];
  /** Those of the compared main accounts that the ledger holds at all. */
  hesaplar: readonly string[];
  /** Whether names tell the withheld tax from the others in account 360, which `toplamlar` then holds alone. */
  kesilenVergiAyri: boolean;
  /** The stamp duty that stands on sub-accounts of its own: a slip's total holds it, too. */
  damgaVergisi?: readonly (Hareket & { ay: string })[];
  /** Whether the stamp duty stands on the same sub-accounts as the withheld tax. */
  damgaIcinde: boolean;
}

export interface BeyanMuavinGirdisi {
  beyanlar: readonly BeyanTutari[];
  beyanYokNedeni?: string | undefined;
  muavin: Muavin | null;
  muavinYokNedeni?: string;
  notlar: readonly string[];
}

const isSame = (minor: number | null, other: number) =>
  fromMinor((minor ?? 0) - other)
    .abs()
    .lte(toleransTl());

/** What a declared deduction has to hold beside the ledger's 191, where the return and the ledger prove it. */
const carriedBeside = ({ muavin }: BeyanMuavinGirdisi, { ay, devralinanMinor, yanindaMinor }: BeyanTutari) =>
  yanindaMinor !== undefined && isSame(yanindaMinor, 0) && !muavin?.devralanAylar?.includes(ay)
    ? (devralinanMinor ?? 0)
    : 0;

/** Some tell only their month's own deduction, though the return's result is also less what was carried on. */
function withAllDeducted(beyan: BeyanTutari): BeyanTutari {
  const { tutarMinor, devralinanMinor, yanindaMinor } = beyan;
  return tutarMinor !== null && devralinanMinor && yanindaMinor && isSame(yanindaMinor, devralinanMinor)
    ? { ...beyan, tutarMinor: tutarMinor + devralinanMinor, yanindaMinor: 0 }
    : beyan;
}

/** What the ledger proves of an unknown carry-over is all that came, unless the return deducts more than that beside 191. */
function withProvenCarry(beyan: BeyanTutari, muavin: Muavin | null): BeyanTutari {
  const { ay, tutarMinor, devralinanMinor, enAzDevralinanMinor: proven } = beyan;
  if (devralinanMinor !== null || !proven || tutarMinor === null) return beyan;
  const own = tutarOf(
    muavin?.toplamlar.find((row) => row.ay === ay && row.anaKod === '191'),
    'borc',
  );
  const deducted = tutarMinor - own;
  return deducted <= proven || isSame(deducted, proven) ? { ...beyan, devralinanMinor: proven } : beyan;
}

const WITH_WORKS = 'Süren işlerin 350 hesabındaki hakedişleri de sayıldı.';

function ledgerSide(girdi: BeyanMuavinGirdisi, beyan: BeyanTutari, { anaKod, yon }: Esleme) {
  const { muavin, muavinYokNedeni } = girdi;
  const { ay, tutarMinor, devralinanMinor, kalanMinor } = beyan;
  if (!muavin)
    return missing(
      muavinYokNedeni ?? 'Seçili dönemde muavin yok; yevmiye aktarılınca karşılaştırma yapılır.',
      [],
      ['Muavin'],
      'para',
    );
  if (!muavin.aylar.includes(ay))
    return missing(
      `Muavin ${ay} ayını kapsamıyor; muavin hareketleri bu ay için bulunamadı.`,
      [muavin.kaynak],
      [`${ay} muavin hareketi`],
      'para',
    );
  const bookedOn = (account: string, side = yon) =>
    tutarOf(
      muavin.toplamlar.find((row) => row.ay === ay && row.anaKod === account),
      side,
    );
  const inProgress = anaKod === '600' ? bookedOn(HAKEDISLER) - bookedOn(HAKEDISLER, 'borc') : 0;
  if (!muavin.hesaplar.includes(anaKod) && inProgress <= 0) return hesapYok(anaKod, muavin.kaynak);
  if (anaKod === '360' && !muavin.kesilenVergiAyri)
    return missing(
      '360 hesabının alt hesap adları kesilen vergiyi öbür vergilerden ayırmıyor, karşılaştırılamadı.',
      [muavin.kaynak],
      ['360 kesilen vergi alt hesapları'],
      'para',
    );
  const [booked, deferred] = [bookedOn(anaKod), anaKod === '391' ? bookedOn(ERTELENEN_KDV) : 0];
  const sumOfMonth = (rows: Muavin['tersKayitlar'] = []) =>
    rows.filter((row) => row.ay === ay).reduce((sum, row) => sum + row.tutarMinor, 0);
  const [reversed, moved] = [muavin.tersKayitlar, muavin.aktarilan].map((rows) =>
    sumOfMonth(rows?.filter((row) => row.anaKod === anaKod)),
  ) as [number, number];
  const isVat = anaKod === '191' || anaKod === '391';
  // Vouchers tell returned sales by their account, but no returned purchases from cancelled ones.
  const [undeclared, returned] = [true, false].map((isOwn) =>
    sumOfMonth(
      muavin.geriAlinanKdv?.filter(
        (row) =>
          isVat &&
          (row.anaKod === anaKod) === isOwn &&
          (row.anaKod === '191' || row.iadeMi !== isOwn) &&
          /^[13]91$/.test(row.anaKod),
      ),
    ),
  ) as [number, number];
  // Many declare their sales without the returned ones instead of deducting the VAT of those.
  const notSold = sumOfMonth(
    muavin.geriAlinanKdv?.filter((row) => anaKod === '391' && row.anaKod === anaKod && row.iadeMi),
  );
  const withoutCarried = (tutarMinor ?? 0) - (devralinanMinor ?? 0);
  const declared = carriedBeside(girdi, beyan)
    ? [withoutCarried]
    : [tutarMinor, withoutCarried, kalanMinor ?? tutarMinor];
  const withheld =
    anaKod === '391'
      ? tutarOf(
          muavin.tevkifEdilenKdv?.find((row) => row.ay === ay),
          'borc',
        )
      : 0;
  const ofMonth = anaKod === '391' ? muavin.ikiYanliTevkifat?.find((row) => row.ay === ay) : undefined;
  const [kept, netted] = [tutarOf(ofMonth, 'borc'), tutarOf(ofMonth, 'alacak')];
  const duty =
    anaKod === '360'
      ? tutarOf(
          muavin.damgaVergisi?.find((row) => row.ay === ay),
          yon,
        )
      : 0;
  // What is declared with the account's own tax, and what of that isn't: each way tells the same cancelled and returned invoices.
  const beside = [0, ...sumsOfSome([deferred, inProgress, duty, beyan.fisDamgasiMinor ?? 0, returned])];
  const ofBuyers = [0, withheld, kept, kept + netted];
  const back = [0, reversed, undeclared, notSold, undeclared + notSold];
  const fitting = beside
    .flatMap((added) => ofBuyers.map((taken) => booked + added - taken))
    .flatMap((minor) => back.flatMap((taken) => [minor - taken, minor - taken - moved]))
    .find((minor) => declared.some((each) => isSame(each, minor)));
  const isOfWorks = Math.abs(booked + inProgress - withoutCarried) < Math.abs(booked - withoutCarried);
  const minor = fitting ?? booked - moved + (isOfWorks ? inProgress : 0);
  return para(
    minor,
    muavin.kaynak.table === 'trial_balances'
      ? muavin.kaynak
      : src('kayit', `${anaKod}:${ay}`, `${muavin.etiket} · ${anaKod} ${ay}`, { table: 'ledger_entries' }),
    inProgress && minor === booked + inProgress ? WITH_WORKS : undefined,
  );
}

/**
 * Many move what the month before carried on from 190 to 191: then the account holds all that was declared. Without a
 * known carry-over nothing is said of a deduction that is higher than the account: it may be the cause.
 */
function declaredSide(girdi: BeyanMuavinGirdisi, beyan: BeyanTutari, ledger: Figure): Figure {
  const { ay, tutarMinor, devralinanMinor, kalanMinor, kaynak } = beyan;
  const booked = ledger.value && decimalToMinor(ledger.value);
  const carried = carriedBeside(girdi, beyan);
  if (carried) return para((tutarMinor ?? 0) - carried, kaynak);
  const fitting = [tutarMinor ?? 0, kalanMinor ?? tutarMinor ?? 0].find(
    (minor) => booked !== null && isSame(minor, booked),
  );
  if (fitting !== undefined) return para(fitting, kaynak);
  if (devralinanMinor === null && ledger.value?.lt(fromMinor(tutarMinor ?? 0)))
    return missing(
      `${ay} ayına önceki aydan devreden KDV bilinmiyor, karşılaştırılamadı; önceki ayın KDV beyannamesini kaydedin.`,
      [kaynak],
      ['Önceki dönemden devreden KDV'],
      'para',
    );
  const [whole, own] = [tutarMinor ?? 0, (tutarMinor ?? 0) - (devralinanMinor ?? 0)];
  const isNearerWhole = booked !== null && Math.abs(whole - booked) < Math.abs(own - booked);
  return para(girdi.muavin?.devralanAylar?.includes(ay) && isNearerWhole ? whole : own, kaynak);
}

/** A return that deducts less than 191 and what was carried on is shown beside both: without the latter it may be below zero. */
function withCarried(girdi: BeyanMuavinGirdisi, beyan: BeyanTutari, sol: Figure, sag: Figure) {
  const carried = fromMinor(carriedBeside(girdi, beyan));
  if (carried.isZero() || !sol.value || !sag.value || farkHesapla(sol, sag, '').durum !== 'fark') return null;
  if (sol.value.gte(sag.value)) return null;
  return {
    sol: { ...sol, value: sol.value.plus(carried) },
    sag: { ...sag, value: sag.value.plus(carried) },
    not: `Muavin tutarına önceki dönemden devreden ${formatTRY(carried)} katıldı; beyannamede indirilmediyse düzeltme beyannamesi verin.`,
  };
}

/**
 * VAT that came back may be declared on either side, but on one of them: by how much a return asks for more than the
 * vouchers leave, though each of its sides alone fits its account.
 */
function askedBeyond({ beyanlar, muavin }: BeyanMuavinGirdisi, ay: string): number {
  const declared = (alan: BeyanTutari['alan']) =>
    beyanlar.find((beyan) => beyan.ay === ay && beyan.alan === alan);
  const { tutarMinor: reckoned } = declared('hesaplananMinor') ?? {};
  const { tutarMinor: deducted, devralinanMinor: carried = 0 } = declared('indirilecekMinor') ?? {};
  const back = muavin?.geriAlinanKdv?.filter((row) => row.ay === ay) ?? [];
  const isKnown = typeof reckoned === 'number' && typeof deducted === 'number' && carried !== null;
  if (!muavin || !isKnown || !back.length || muavin.iadesiBelirsizAylar?.includes(ay)) return 0;
  const leftOn = (anaKod: string, yon: Yon) =>
    back.reduce(
      (left, row) => (row.anaKod === anaKod ? left - row.tutarMinor : left),
      tutarOf(
        muavin.toplamlar.find((row) => row.ay === ay && row.anaKod === anaKod),
        yon,
      ),
    );
  const ofBuyers = tutarOf(
    muavin.tevkifEdilenKdv?.find((row) => row.ay === ay),
    'borc',
  );
  const onBothSides = muavin.ikiYanliTevkifat?.find((row) => row.ay === ay);
  const kept = tutarOf(onBothSides, 'borc');
  const left = leftOn('391', 'alacak') - leftOn('191', 'borc');
  const [nearest = 0] = [
    0,
    ofBuyers,
    kept,
    kept + tutarOf(onBothSides, 'alacak'),
    -leftOn(ERTELENEN_KDV, 'alacak'),
  ]
    .flatMap((apart) => [0, carried].map((before) => reckoned - deducted + before - left + apart))
    .sort((a, b) => Math.abs(a) - Math.abs(b));
  return isSame(nearest, 0) ? 0 : nearest;
}

const etiketOf = (ay: string, { etiket }: Esleme) => `${ay} · ${etiket}`;

/** The lines that returns in force leave untold: a finding about one of them is neither confirmed nor refuted. */
export const untoldLines = ({ beyanlar }: BeyanMuavinGirdisi): string[] =>
  beyanlar.flatMap(({ beyanTuru, ay, alan, tutarMinor }) => {
    const esleme = BEYAN_MUAVIN_ESLEMELERI.value.find(
      (row) => row.beyanTuru === beyanTuru && row.alan === alan,
    );
    return esleme && tutarMinor === null ? etiketOf(ay, esleme) : [];
  });

const NOT_RECORDED =
  'Bu ayın öbür beyannameleri kayıtlı, KDV-2 beyannamesi değil. Verilmediyse verin; verildiyse kaydedin. Bu KDV ancak beyan edildikten sonra indirilebilir.';
const DUTY_WITHIN =
  '360 altında damga vergisinin ayrı hesabı yok; fark damga vergisinden gelebilir, muavinden ayrılamadı.';
const TAKEN_BACK_WITHIN =
  'Ayın kayıtları tek fişte toplanmış ve 360 alt hesaplarının adı hangi vergi olduğunu söylemiyor; fark iptal ve iadelerden gelebilir, muavinden ayrılamadı.';
const BASE_ELSEWHERE =
  'Hesaplanan KDV 391 hesabıyla aynı; matrah farkı KDV’siz satışlardan ya da 600 dışındaki hesaplara yazılan satışlardan gelir, muavinden ayrılamadı.';

/** Nothing declared asks for no account. */
const needsNoAccount = (
  { muavin }: BeyanMuavinGirdisi,
  ay: string,
  { anaKod }: Esleme,
  declared: Figure,
): boolean =>
  declared.value?.isZero() === true &&
  muavin?.aylar.includes(ay) === true &&
  !muavin.hesaplar.includes(anaKod);

function isReckonedVatBooked(girdi: BeyanMuavinGirdisi, ay: string): boolean {
  const vat = girdi.beyanlar.find((other) => other.ay === ay && other.alan === 'hesaplananMinor');
  const esleme = BEYAN_MUAVIN_ESLEMELERI.value.find((row) => row.alan === 'hesaplananMinor');
  if (!esleme || typeof vat?.tutarMinor !== 'number') return false;
  const declared = para(vat.tutarMinor, vat.kaynak);
  return (
    needsNoAccount(girdi, ay, esleme, declared) ||
    farkHesapla(declared, ledgerSide(girdi, vat, esleme), esleme.etiket).durum === 'uyumlu'
  );
}

/** Where the month's VAT agrees, nothing taxed is missing on either side: the base differs by what 600 can't tell apart. */
const baseExplained = (girdi: BeyanMuavinGirdisi, { ay, alan }: BeyanTutari): string | undefined =>
  alan === 'matrahMinor' && isReckonedVatBooked(girdi, ay) ? BASE_ELSEWHERE : undefined;

/** The deduction that the vouchers leave beside the reckoned VAT, where the declared one would fit its account alone. */
function deductionBeside(girdi: BeyanMuavinGirdisi, { ay, alan }: BeyanTutari, sol: Figure, sag: Figure) {
  const fits = alan === 'indirilecekMinor' && farkHesapla(sol, sag, '').durum === 'uyumlu';
  const beyond = fits && isReckonedVatBooked(girdi, ay) ? askedBeyond(girdi, ay) : 0;
  return beyond ? { ...sag, value: sag.value?.plus(fromMinor(beyond)) ?? null } : sag;
}

/**
 * Who has deducted too little in a month and goes on with what his books carry deducts more than that month's return has
 * carried on: it is that return which is wrong.
 */
function forgottenBefore(girdi: BeyanMuavinGirdisi, { ay, alan }: BeyanTutari, sol: Figure, sag: Figure) {
  const before = girdi.beyanlar.find((other) => other.ay === addMonths(ay, -1) && other.alan === alan);
  const esleme = BEYAN_MUAVIN_ESLEMELERI.value.find((row) => row.alan === 'indirilecekMinor');
  if (alan !== esleme?.alan || before?.kalanDevirMinor === undefined) return undefined;
  const ledger = ledgerSide(girdi, before, esleme);
  const declared = declaredSide(girdi, before, ledger);
  if (!declared.value || !ledger.value || !sol.value || !sag.value) return undefined;
  const forgotten = decimalToMinor(ledger.value.minus(declared.value));
  const left = before.kalanDevirMinor;
  const more = Math.max(left + forgotten, 0) - Math.max(left, 0);
  return more > 0 && isSame(more, decimalToMinor(sol.value.minus(sag.value)))
    ? `${before.ay} beyannamesinde indirilmeyen KDV bu ay indirilmiş; o ayın düzeltme beyannamesi ${formatTRY(fromMinor(more))} daha devreder, bu beyanname ona uyar.`
    : undefined;
}

function explained(girdi: BeyanMuavinGirdisi, beyan: BeyanTutari, ledger: Figure): string | undefined {
  const { beyanTuru, ay, tutarMinor } = beyan;
  if (beyanTuru === 'muhtasar')
    return girdi.muavin?.damgaIcinde && ledger.value?.gt(fromMinor(tutarMinor ?? 0))
      ? DUTY_WITHIN
      : undefined;
  return girdi.muavin?.iadesiBelirsizAylar?.includes(ay) ? TAKEN_BACK_WITHIN : baseExplained(girdi, beyan);
}

/**
 * The return's result beside what its own reckoned VAT and deductions leave. Tax of deliveries for export may have been
 * deferred, which the books then hold.
 */
function resultLine({ muavin }: BeyanMuavinGirdisi, beyan: BeyanTutari): KarsilastirmaKalemi[] {
  const { ay, alan, yanindaMinor = 0, kalanDevirMinor: left = 0, devralinanMinor, kaynak } = beyan;
  if (alan !== 'indirilecekMinor' || isSame(yanindaMinor, 0)) return [];
  const deferred = tutarOf(
    muavin?.toplamlar.find((row) => row.ay === ay && row.anaKod === ERTELENEN_KDV),
    'alacak',
  );
  if (yanindaMinor > 0 && left <= 0 && yanindaMinor <= deferred) return [];
  const isCarryUnknown = yanindaMinor > 0 && (devralinanMinor ?? null) === null;
  const [declared, expected] = [-left, yanindaMinor - left].map((minor) => para(minor, kaynak));
  return [
    {
      anahtar: `kdv1:${ay}:sonuc`,
      etiket: `${ay} · Ödenecek (eksi: devreden) KDV ↔ hesaplanan − indirilecek`,
      grup: `kdv1:${ay}`,
      sol: declared ?? null,
      sag: expected ?? null,
      not: 'Beyannamenin kendi tutarları birbirini tutmuyor; yanlış yazılan tutarı düzeltin.',
      aciklanan: isCarryUnknown
        ? 'Beyannamenin kendi tutarları birbirini tutmuyor; önceki aydan devreden KDV bilinmediği için hangisinin yanlış olduğu söylenemedi.'
        : undefined,
    },
  ];
}

/** Where nothing tells what was carried into a month, its deduction fits the account also if all of that was forgotten. */
const carryUnknown = ({ beyanlar, muavin }: BeyanMuavinGirdisi): string[] => {
  const months = beyanlar.flatMap(({ alan, ay, tutarMinor, devralinanMinor }) =>
    alan === 'indirilecekMinor' && tutarMinor && devralinanMinor === null && muavin?.aylar.includes(ay)
      ? ay
      : [],
  );
  return months.length
    ? [
        `${months.join(', ')} ayına önceki aydan devreden KDV bilinmiyor; indirilmemişse bu karşılaştırma göstermez. Önceki ayın KDV beyannamesini kaydedin.`,
      ]
    : [];
};

export function beyanMuavinKarsilastir(stored: BeyanMuavinGirdisi): TurSonucu {
  const girdi = {
    ...stored,
    beyanlar: stored.beyanlar.map((beyan) => withAllDeducted(withProvenCarry(beyan, stored.muavin))),
  };
  if (!girdi.beyanlar.length)
    return defterYok(
      'beyan_muavin',
      girdi.beyanYokNedeni ??
        'Seçili dönemde verilmiş KDV-1 veya muhtasar beyanname kaydı yok; Beyanname Analizi ekranından ekleyin.',
    );
  return turuKarsilastir('beyan_muavin', {
    kaynakEtiketi: girdi.muavin?.etiket,
    notlar: [...girdi.notlar, ...carryUnknown(girdi)],
    bosNeden: 'Beyannamelerde karşılaştırılabilecek tutar alanı yazılmamış.',
    kalemler: girdi.beyanlar.flatMap((beyan) => {
      const { beyanTuru, ay, alan, tutarMinor } = beyan;
      const esleme = BEYAN_MUAVIN_ESLEMELERI.value.find(
        (row) => row.beyanTuru === beyanTuru && row.alan === alan,
      );
      if (!esleme || tutarMinor === null) return [];
      const grup = `${beyanTuru}:${ay}`;
      const ledger = ledgerSide(girdi, beyan, esleme);
      if (beyan.kayitYok)
        return ledger.value?.gt(toleransTl())
          ? {
              anahtar: `${grup}:${alan}`,
              etiket: etiketOf(ay, esleme),
              grup,
              sol: para(0, beyan.kaynak),
              sag: ledger,
              not: NOT_RECORDED,
            }
          : [];
      const sol = declaredSide(girdi, beyan, ledger);
      const sag = needsNoAccount(girdi, ay, esleme, sol) ? null : deductionBeside(girdi, beyan, sol, ledger);
      const line = {
        anahtar: `${grup}:${alan}`,
        etiket: etiketOf(ay, esleme),
        grup,
        sol,
        sag,
        not: ledger.note === WITH_WORKS ? `${WITH_WORKS} ${esleme.aciklama}` : esleme.aciklama,
        ...(sag && withCarried(girdi, beyan, sol, sag)),
        aciklanan: (sag && forgottenBefore(girdi, beyan, sol, sag)) ?? explained(girdi, beyan, ledger),
      };
      return [line, ...resultLine(girdi, beyan)];
    }),
  });
}
