/*
 * Judges each duty of the catalogue for one company on one day. The company's records are counted
 * first; the counts and the stored answers give the profile, the profile and the company's card
 * decide whether a duty applies, and the counts then give its state. Special rules for waived
 * taxes, closed companies and venture capital duties are laid over that result. The screen, the
 * report and its assessment all take their rows from here.
 */
import { ROLE_LABELS } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { MerkezView } from '#shared/contracts/takvim/merkez.ts';
import { atOnce } from '#shared/data/steps.ts';
import { closableSpan, holdsOn } from '#shared/dates/span.ts';
import { isFarmer, isNotary } from '#shared/sirket/companies/company-types.ts';
import { taxesToldOf } from '#shared/takvim/calendar-filter.ts';
import {
  MERKEZ_PROFIL_ANAHTARLARI,
  MERKEZ_PROFIL_SORULARI,
  type MerkezKosulu,
  YUKUMLULUKLER,
  type Yukumluluk,
} from '#shared/takvim/merkez/catalogue.ts';
import {
  dikkatGerekir,
  durumDegerlendir,
  ekranModulu,
  merkezOzetle,
  profilDegeriCoz,
  uygunlukOf,
} from '#shared/takvim/merkez/evaluate.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { countMerkezKayitlari, listProfileAnswers } from '../../db/stores/takvim/merkez.ts';
import { rentOwners } from '../../db/stores/takvim/tax-calendar.ts';
import { toldTaxes } from '../../db/stores/takvim/told-taxes.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { unrecordedDuties } from '../../tesvik/girisim/arising.ts';
import { pressingDuties } from '../../tesvik/girisim/open-duties.ts';

/**
 * Each role needs an entry, because the lookup at the end has no fallback.
 */
const DEFAULT_VIEWS = {
  sahip: 'yonetici',
  yonetici: 'yonetici',
  finans: 'finans',
  personel: 'finans',
  izleyici: 'salt',
} as const;

export function buildMerkezView(
  ctx: Pick<HandlerContext, 'db' | 'hasPermission'>,
  { role, modules }: SessionUser,
  companyId: string,
  today: string,
): MerkezView {
  const company = requireCompany(ctx.db, companyId);
  // Counted once for all duties, and before the profile, since profilDegeriCoz weighs each answer
  // against these numbers. Duties without `kayit` ask for no count.
  const records = countMerkezKayitlari(
    ctx.db,
    companyId,
    YUKUMLULUKLER.flatMap(({ kayit }) => kayit ?? []),
    today,
  );
  const answers = listProfileAnswers(ctx.db, companyId);
  // Unanswered questions get an entry, too. Their version is null, which is just what saving a
  // first answer requires.
  const profil = MERKEZ_PROFIL_ANAHTARLARI.map((soruKodu) => {
    const stored = answers.find(({ questionKey }) => questionKey === soruKodu);
    return {
      soruKodu,
      soru: MERKEZ_PROFIL_SORULARI[soruKodu],
      cevap: stored?.answer ?? null,
      version: stored?.version ?? null,
      ...profilDegeriCoz(soruKodu, stored?.answer, records),
    };
  });
  const moment = { set: legalParameterSet(ctx.db).set, today };
  /** Duties that the company's records have brought about, whatever its profile says. */
  const dogan = new Map([
    ['girisim_sermayesi', atOnce(unrecordedDuties(ctx.db, [companyId], moment)).map(({ text }) => text)],
  ]);
  /** To have recorded them isn't to have done them. */
  const bekleyen = new Map([['girisim_sermayesi', pressingDuties(ctx.db, today, companyId)]]);
  const isOver = !holdsOn(closableSpan(company), today);
  /** Of a closed company only the returns of its own days can be missing. */
  const isAskedFor = ({ kayit }: Yukumluluk) => !isOver || Boolean(kayit && records.get(kayit)?.eksikBeyan);
  const { liquidatedFrom } = companyYears(ctx.db, companyId);
  // The first four characters of the ISO day are the year: "2026-03-10" gives "2026".
  const hasOnlyRents = rentOwners.get().livesOfRents(ctx.db, company, today.slice(0, 4));
  /** Neither a farmer, a notary nor a liquidation pays provisional tax; the last return from before it may still be missing. */
  const isWaived = ({ kod, kayit }: Yukumluluk) =>
    (((kod === 'gecici' || kod === 'kdv') && hasOnlyRents) ||
      (kod === 'gecici' &&
        (isFarmer(company.companyType, company.naceCode) ||
          isNotary(company.companyType, company.name) ||
          (liquidatedFrom !== null && liquidatedFrom <= today)))) &&
    !(kayit && records.get(kayit)?.eksikBeyan);
  /** Who lives of rents or is taxed "basit usulde" withholds nothing from others (GVK md. 94): only a worker of his own makes him file. */
  const conditionOf = ({ kod, kosul }: Yukumluluk): MerkezKosulu =>
    kod === 'muhtasar' && (hasOnlyRents || company.bookType === 'basit_usul') ? { profil: 'calisan' } : kosul;
  const told: readonly string[] = taxesToldOf(
    { ...company, toldTaxes: () => toldTaxes(ctx.db, company) },
    today,
  );
  const satirlar = YUKUMLULUKLER.map((duty) => {
    const { kosul, kayit, ...shown } = duty;
    const module = ekranModulu(duty.ekran);
    const ekranErisilebilir = !module || modules.includes(module);
    // The order decides: a waiver beats the told taxes, and these beat the condition of the duty.
    // With a liquidation since 2025-10-15 and today 2026-03-10, 'gecici' ends in the first branch,
    // unless a return is still missing; then the other two decide.
    const uygunluk = isWaived(duty)
      ? 'uygulanmaz'
      : told.includes(duty.kod)
        ? 'uygulanir'
        : uygunlukOf(
            conditionOf(duty),
            company,
            (key) => profil.find(({ soruKodu }) => soruKodu === key)?.deger,
          );
    const state = durumDegerlendir(duty, uygunluk, records, ekranErisilebilir);
    const arisen = (dogan.get(duty.kod) ?? []).map((text) => `${text} Bu tutarın kaydı yok.`);
    const open = bekleyen.get(duty.kod) ?? [];
    const aciklama = [...arisen, ...open].join(' ');
    // An amount without a record overrules the profile, so the duty applies and counts as
    // unrecorded. These fields must follow the spread of `state`, or its values would win. A user
    // without access to the screen falls through to the plain row and does not see the texts.
    if (arisen.length && ekranErisilebilir)
      return {
        ...shown,
        ...state,
        ekranErisilebilir,
        uygunluk: 'uygulanir' as const,
        durum: 'kayit_yok' as const,
        aciklama,
        dikkat: true,
      };
    // Here applicability and state stay as judged, so a row can have its record and still call for
    // attention. The explanation names what is left to do.
    if (open.length && ekranErisilebilir)
      return { ...shown, ...state, ekranErisilebilir, uygunluk, aciklama, dikkat: true };
    // Only this plain row consults isAskedFor. For a closed company it calls for attention just
    // where a return is missing and dikkatGerekir agrees.
    return {
      ...shown,
      ...state,
      ekranErisilebilir,
      uygunluk,
      dikkat: isAskedFor(duty) && dikkatGerekir(uygunluk, state.durum, duty.kosullu),
    };
  });
  // The summary is made from the finished rows, so its totals include the special cases above.
  return {
    erisim: {
      rol: role,
      rolAdi: ROLE_LABELS[role],
      varsayilanGorunum: DEFAULT_VIEWS[role],
      profilDuzenleyebilir: ctx.hasPermission('edit'),
      gorevOlusturabilir: ctx.hasPermission('create'),
    },
    ozet: merkezOzetle(satirlar),
    satirlar,
    profil,
  };
}
