/*
 * Builds the overview of support files and international projects and that of special profiles.
 * Both load the records, assess them for the given day and pass the results with their issues to a
 * shared summary. Support files are worked out together, since the usage of one can reduce what
 * remains of its successor, and hidden ones are dropped only afterwards.
 */
import type { DesteklerView, ProfillerView } from '#shared/contracts/tesvik/ihracat/supports.ts';
import { mayEqual, repeatedIn, withDoubts } from '#shared/data/repeated.ts';
import { entriesOf, type GirisIssue, issuesOf } from '#shared/tesvik/girisim/issue.ts';
import { girisParamUsage } from '#shared/tesvik/girisim/parameters.ts';
import { assessProfile } from '#shared/tesvik/ihracat/profile.ts';
import { assessIntl, computeTradeSupports, sumByCurrency } from '#shared/tesvik/ihracat/supports.ts';
import { copiesNote } from '#shared/tesvik/invoice-copies.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { valueKey } from '#shared/text/folding.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import {
  listIhracIntlProjects,
  listIhracProfiles,
  listIhracTradeSupports,
  listIhracTradeUsages,
} from '../../db/stores/tesvik/ihracat/records.ts';
import {
  loadGirisParams,
  projectChoices,
  shownRecords,
  summaryOf,
  type ViewOptions,
} from '../girisim/summary.ts';
import { invoiceCopies } from '../uses.ts';
import { intlInput, profileInput, supportInput } from './inputs.ts';

const CATALOG_NOTE =
  'Program listesi yalnız kayıtları ayırmak içindir; çağrı koşulları, destek oranları ve son tarihler programın kendi duyurusundan yazılır.';

/**
 * Keyed by issue code: 'fatura_tekrari', for instance, is the code buildDesteklerView adds for a
 * copied invoice. summaryOf receives these as the steps to suggest.
 */
const NEXT_SUPPORTS = {
  sinir_yok: 'Destek dosyalarının üst sınırını onay yazısından girin.',
  sinir_asildi: 'Üst sınırı aşan kullanımları kontrol edin.',
  devir_belirsiz: 'Önceki dosyanın kullanımının sayılıp sayılmadığını Bakanlık yazısından doğrulayın.',
  devir_dayanagi: 'Önceki kullanımın sayılmamasının dayanağını yazın.',
  fatura_tekrari: 'İki yerde kayıtlı faturaların hangi destekten istendiğini netleştirin.',
  sure_disi: 'Destek süresi dışındaki kullanımları düzeltin.',
  sure_bitiyor: 'Süresi dolan desteklerin kalan tutarını kullanın ya da uzatma isteyin.',
  uluslararasi_yaklasti: 'Uluslararası çağrının başvurusunu tamamlayın.',
  uluslararasi_gecti: 'Tarihi geçen uluslararası başvuruların durumunu güncelleyin.',
  ulusal_yaklasti: 'Ulusal fon başvurusunu tamamlayın.',
  ulusal_gecti: 'Tarihi geçen ulusal başvuruların durumunu güncelleyin.',
  ulusal_fon_yok: 'Seçilen projeler için ulusal fon başvurusunu takip edin.',
} as const;

/**
 * Archived records can be on display, but their issues don't become entries of the summary.
 */
const issueEntries = (
  records: readonly { companyId: string; status: string; issues: readonly GirisIssue[] }[],
) =>
  records
    .filter(({ status }) => status === 'aktif')
    .flatMap(({ companyId, issues }) => entriesOf(companyId, issues));

/**
 * Marks usages that look entered twice: same support file, same day, same folded description and
 * same amount, with document numbers that may be equal. Two usages of 300.00 on one day with one
 * description would be such a pair.
 */
const withDoubtfulUsages = (usages: ReturnType<typeof listIhracTradeUsages>) =>
  withDoubts(
    usages,
    repeatedIn(usages, {
      keyOf: ({ supportId, usedOn, description }) => `${supportId}:${usedOn}:${valueKey(description)}`,
      amountsOf: ({ amountMinor }) => [amountMinor],
      isSame: (a, b) => mayEqual(valueKey(a.documentRef), valueKey(b.documentRef)),
    }),
    ({ row }) =>
      `${formatDateTR(row.usedOn)} tarihli ${row.description ? `“${row.description}” ` : ''}kullanımı iki kez yazılmış görünüyor. Öyleyse birini arşive alın, ayrıysa ikisine de belge numarasını yazın.`,
  );

export function buildDesteklerView(db: Db, options: ViewOptions): DesteklerView {
  const { today, includeArchived } = options;
  const companyIds = options.companyIds ?? null;
  // An archived file still links its successor to what was used before it.
  const supports = listIhracTradeSupports(db, { companyIds });
  // Fetched by the ids of the loaded files, archived ones included. Archived usages are needed for
  // display, but just the active ones enter the calculation.
  const usages = listIhracTradeUsages(db, { companyIds, supportIds: supports.map(({ id }) => id) });
  const activeUsages = usages.filter(({ status }) => status === 'aktif');
  const usagesOf = Map.groupBy(usages, ({ supportId }) => supportId);
  const copiesOf = invoiceCopies(db, 'harcama', companyIds, {
    days: activeUsages.map(({ usedOn }) => usedOn),
  });
  // A copy elsewhere casts doubt on a usage only if the amount is the same too. Copies with
  // another amount still lead to the warning further down, without touching the calculation.
  const doubtOf = ({ id, documentRef }: (typeof usages)[number]) => {
    const whole = copiesOf(id).filter(({ sameAmount }) => sameAmount);
    return whole.length ? copiesNote(documentRef ?? 'Kullanım', whole) : undefined;
  };
  // Works on the full list of files, so a successor still finds what was used before it. A usage
  // doubted as entered twice keeps that reason, and the invoice copy is looked at only otherwise.
  const results = computeTradeSupports(
    supports.map(supportInput),
    withDoubtfulUsages(activeUsages).map((usage) => ({ ...usage, doubt: usage.doubt ?? doubtOf(usage) })),
    today,
  );
  // Hiding archived files comes after the calculation. If it came before, a successor with 900.00
  // could lose the 300.00 used on its archived predecessor and show too much remaining.
  const trade = supports
    .filter(({ status }) => includeArchived || status === 'aktif')
    .map((support) => {
      const result = results.get(support.id);
      // A result is expected for each file passed in, so a gap is an error in the program and not
      // a case for the user.
      if (!result) throw new Error('Destek sonucu üretilemedi.');
      const own = usagesOf.get(support.id) ?? [];
      const { issues, add } = issuesOf(support.label);
      // Archived usages raise no copy warning, even when they are shown.
      for (const { id, status, documentRef } of own) {
        const copies = status === 'aktif' ? copiesOf(id) : [];
        if (copies.length) add('fatura_tekrari', 'uyari', copiesNote(documentRef ?? 'Kullanım', copies));
      }
      return {
        support,
        usages: own.filter(({ status }) => status === 'aktif'),
        archivedUsages: includeArchived ? own.filter(({ status }) => status === 'arsiv') : [],
        ...figuresToDto({ ...result, issues: [...result.issues, ...issues] }),
      };
    });
  const intl = listIhracIntlProjects(db, shownRecords(options)).map((project) => ({
    project,
    ...figuresToDto(assessIntl(intlInput(project), today)),
  }));
  // Files and projects are brought to one shape, the record with its assessed issues, so that a
  // single summary can cover both.
  const records = [
    ...trade.map(({ support, issues }) => ({ ...support, issues })),
    ...intl.map(({ project, issues }) => ({ ...project, issues })),
  ];
  // The list may show archived and refused projects, but intlTotals skips them: with 100.00
  // active, 400.00 refused and 200.00 archived, the total is 100.00.
  return {
    asOf: today,
    ...summaryOf(db, records, issueEntries(records), {
      noun: 'ihracat desteği ve uluslararası Ar-Ge',
      steps: NEXT_SUPPORTS,
      empty: 'Ticaret Bakanlığı destek dosyanızı ya da uluslararası Ar-Ge katılımınızı ekleyerek başlayın.',
      quiet: 'Bekleyen işlem görünmüyor; destek sürelerini ve çağrı tarihlerini düzenli kontrol edin.',
    }),
    params: [],
    trade,
    intl,
    intlTotals: sumByCurrency(
      intl
        .filter(
          ({ project: { status, internationalStatus } }) =>
            status === 'aktif' && internationalStatus !== 'reddedildi',
        )
        .map(({ project }) => ({ currency: project.currency, amountMinor: project.eligibleCostMinor })),
    ),
    catalogNote: CATALOG_NOTE,
    projects: projectChoices(db, companyIds),
  };
}

/**
 * The last three codes share one sentence, as each is an unmet precondition of the status.
 */
const NEXT_PROFILES = {
  uygun_degil: 'Uygun bulunmayan statünün avantajlarını kullanmayın.',
  uygunluk_acik: 'Statünün uygunluğunu resmî metinden doğrulayın.',
  belge_yok: 'Belge ya da kabul yazısı için başvurun.',
  belge_bekleniyor: 'Başvurunun sonucunu takip edin.',
  dayanak_yok: 'Statünün dayanağını yazın.',
  parametre_yok: 'Aranan yasal değerleri Parametreler ekranına girin.',
  ulke_az: 'Eksik ön koşulları tamamlayın.',
  hasilat_az: 'Eksik ön koşulları tamamlayın.',
  sermaye_sirketi: 'Eksik ön koşulları tamamlayın.',
} as const;

/**
 * Loads the parameters once and assesses each shown profile against that same set. The parameters
 * the assessments used are then gathered into one list, so the view can show the values its
 * results rest on.
 */
export function buildProfillerView(db: Db, options: ViewOptions): ProfillerView {
  const set = loadGirisParams(db);
  const assessed = listIhracProfiles(db, shownRecords(options)).map((profile) => ({
    profile,
    ...assessProfile(profileInput(profile), set, options.today),
  }));
  const records = assessed.map(({ profile, issues }) => ({ ...profile, issues }));
  return {
    asOf: options.today,
    ...summaryOf(db, records, issueEntries(records), {
      noun: 'özel profil',
      steps: NEXT_PROFILES,
      empty:
        'HIT-30 ilişkisi, 6550 araştırma altyapısı ya da nitelikli hizmet merkezi profili ekleyerek başlayın; bunlar bütün şirketler için geçerli statüler değildir.',
      quiet: 'Bekleyen işlem görünmüyor; belge ve dayanak durumunu düzenli kontrol edin.',
    }),
    params: girisParamUsage(assessed.flatMap(({ params }) => params)),
    profiles: assessed,
  };
}
