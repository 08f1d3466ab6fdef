// The rows of a company that keeps balance-sheet books.

import { sectionAccess } from '#shared/access/section-access.ts';
import { TRIAL_BALANCE_SOURCE_LABELS, TRIAL_BALANCE_STATUS_LABELS } from '#shared/analiz/trial-balance.ts';
import { DETECTED_KIND_LABELS } from '#shared/belge/taninma/detected-kind.ts';
import { DECLARATION_KIND_LABELS } from '#shared/beyanname/kinds.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { uncapitalized } from '#shared/text/folding.ts';
import { declarationsOfYear, yilOzeti } from '../../../beyanname/records/coverage.ts';
import { findById } from '../../../db/history/save.ts';
import { trialBalances } from '../../../db/schema/index.ts';
import { latestRunRef } from '../../../db/stores/analiz/analysis-runs.ts';
import {
  guncelMizan,
  listTrialBalances,
  listUsableMizanlar,
  MIZAN_TURLERI,
} from '../../../db/stores/analiz/trial-balances.ts';
import { requireCompany } from '../../../sirket/companies/company.ts';
import {
  action,
  blockOf,
  type DerivationBlock,
  joinParts,
  latestBy,
  programAction,
  type RowBody,
  type RowContext,
  SOURCES_SCREEN,
} from './row-parts.ts';

const UPLOAD_SCREEN = '/veri/belge-yukle';
/**
 * The derivation nodes that count as declarations here; a node outside this list never shows up in
 * the texts about derived declarations.
 */
const DECLARATION_NODES = ['beyanname_kdv', 'beyanname_gecici', 'beyanname_muhtasar'];
const REAL_DECLARATION = 'Gerçek beyanname belgesi (GİB PDF’i)';

/**
 * This and the next text explain why uploads exist but none is usable: one lacks accounts, the
 * other has accounts without balances.
 */
const NO_ACCOUNTS = 'hesap bazında mizan yok; analiz yapılabilir ama kaynak hesaplara inme sınırlı kalır';
const CLOSED = 'hiçbir hesapta bakiye yok (kapanış sonrası mizan); kapanış öncesi mizanı yükleyin';

const analysisNode = ({ nodes }: RowContext) => nodes.find(({ dugum }) => dugum === 'analiz');
const declarationNodes = ({ nodes }: RowContext) =>
  nodes.filter(({ dugum }) => DECLARATION_NODES.includes(dugum));
/**
 * Builds a block from a text written here, without a retry. Blocks taken over from a node go
 * through `blockOf` instead.
 */
const note = (
  durum: DerivationBlock['durum'],
  metin: string,
  gerekenKaynak: string | null = null,
): DerivationBlock => ({
  durum,
  metin,
  yenidenDene: false,
  gerekenKaynak,
});

/**
 * Describes one trial balance out of possibly several: the one the displayed version rests on if
 * it can be found, otherwise the newest.
 */
export function mizanRow(context: RowContext): RowBody {
  const { db, companyId, period, primary, trialBalanceId } = context;
  // Uploads recognised as declarations are left out, so they can't make the trial balance row look
  // partly filled.
  const all = listTrialBalances(db, { periodId: period.id, statuses: ['taslak', 'analiz_edildi'] }).filter(
    ({ detectedKind }) => detectedKind !== 'BEYANNAME',
  );
  const full = listUsableMizanlar(db, companyId, period.id);
  // Usable trial balances come first. Only when there are none does the row fall back on the other
  // uploads, and its status then drops to partial.
  const pool = full.length ? full : all;
  const actions = [
    action('dosya', 'Dosyadan yükle', UPLOAD_SCREEN),
    programAction(primary, period),
    action('yedek', 'Yedekten oku', SOURCES_SCREEN, { sekme: 'yedek' }),
    action('elle', 'Elle gir', UPLOAD_SCREEN, { sekme: 'elle' }),
  ];
  const rested = trialBalanceId ? findById({ db }, trialBalances, trialBalanceId) : undefined;
  // Takes the head of the list as the newest, so both lists have to arrive newest first.
  const [newest] = pool;
  const shown = rested ?? newest;
  if (!shown)
    return {
      status: 'eksik',
      detail: 'Bu dönem için mizan yüklenmedi. Sağdaki yollardan birini seçin.',
      actions,
    };
  // The status depends on whether the period has any usable trial balance, not on the one shown.
  // If an older one is shown, the text says so; the count of uploads appears only when the newest
  // is shown and there is more than one.
  return {
    status: full.length ? 'var' : 'kismi',
    detail: joinParts(
      DETECTED_KIND_LABELS[shown.detectedKind],
      TRIAL_BALANCE_STATUS_LABELS[shown.status],
      !full.length && (MIZAN_TURLERI.includes(shown.detectedKind) ? CLOSED : NO_ACCOUNTS),
      shown.id !== newest?.id
        ? 'bu sürümün dayandığı mizan; dönemde daha yenisi var'
        : pool.length > 1 && `bu dönemde ${pool.length} yükleme var, en yenisi gösteriliyor`,
    ),
    updatedAt: shown.updatedAt,
    sourceLabel: shown.sourceLabel ?? TRIAL_BALANCE_SOURCE_LABELS[shown.sourceType],
    actions,
    turetme: full.length ? derivedFromMizan(context) : undefined,
  };
}

/**
 * Sums up what came out of the trial balance. The order of the checks matters: work in progress
 * goes first, then a failed analysis, and the summary is written only once the analysis is done.
 */
function derivedFromMizan(context: RowContext): DerivationBlock | undefined {
  const [analysis, declarations] = [analysisNode(context), declarationNodes(context)];
  // One node still at work is enough to hold back the summary, which would otherwise list a
  // declaration as not derived while it is on its way.
  if ([analysis, ...declarations].some((node) => node?.durum === 'turetiliyor'))
    return note('turetiliyor', 'Türetiliyor…');
  if (analysis?.durum === 'turetilemedi') return blockOf(analysis);
  if (analysis?.durum !== 'turetildi') return undefined;
  // The names land in the middle of a sentence, hence the lower-case first letter; the VAT node
  // gets a fixed short name instead.
  const derived = declarations
    .filter(({ durum }) => durum === 'turetildi')
    .map(({ dugum, ad }) => (dugum === 'beyanname_kdv' ? 'KDV tahmini' : uncapitalized(ad)));
  // Takes the last name off before the rest is joined, so that it can follow "ve". With A and B
  // derived the text ends in "bulgular, A ve B"; with none it ends at "bulgular".
  const last = derived.pop();
  const names =
    ['analiz, mali tablolar, oranlar ve bulgular', ...derived].join(', ') + (last ? ` ve ${last}` : '');
  // The closing full stop of each reason is cut off, because the reasons are joined by semicolons
  // and the sentence adds its own.
  const others = declarations
    .filter(({ durum }) => durum !== 'turetildi')
    .map(({ ad, metin }) => `${ad}: ${metin.replace(/\.$/, '')}`);
  return note(
    'turetildi',
    `Mizan var; ${names} bundan türetildi.${others.length ? ` Türetilmeyenler: ${others.join('; ')}.` : ''}`,
  );
}

/** The analysis and the statements come about together. */
export const analysisRow =
  (label: string, route: string) =>
  (context: RowContext): RowBody => {
    const { db, companyId, period } = context;
    const run = latestRunRef(db, companyId, period.id);
    const mizan = guncelMizan(db, companyId, period.id);
    const node = analysisNode(context);
    // The derivation is told only if there is a run or a trial balance; with neither, the row just
    // asks for the upload.
    const turetme = node && (run || mizan) ? blockOf(node) : undefined;
    const start = action('analiz', run ? 'Analizi yenile' : 'Analizi başlat', '/analiz/genel-ozet');
    // Without a trial balance no start action is offered, since the analysis would have nothing to
    // work on.
    if (!run)
      return {
        status: 'eksik',
        detail: mizan ? 'Mizan hazır; analiz henüz yapılmadı.' : 'Önce mizanı yükleyin.',
        actions: mizan ? [start] : [],
        turetme,
      };
    const analysed = findById({ db }, trialBalances, run.trialBalanceId);
    // A differing trial balance makes the run stale only if it was created at the same time or
    // later, so falling back on an older one doesn't. If the analysed one can't be found, the
    // empty text sorts before any time and the run counts as stale.
    const stale =
      mizan !== undefined && mizan.id !== analysed?.id && mizan.createdAt >= (analysed?.createdAt ?? '');
    // A stale run can still be opened; starting a new analysis is offered beside it only in that
    // case.
    return {
      status: stale ? 'kismi' : 'var',
      detail: joinParts(`sürüm ${run.runNo}`, stale && 'daha yeni bir mizan var'),
      updatedAt: run.createdAt,
      actions: [action('ekran', label, route, { calistirma: run.id }), ...(stale ? [start] : [])],
      turetme,
    };
  };

/**
 * Keeps real declarations, filed or in draft, apart from estimates derived from the trial balance.
 * Only real ones can fill the row; an estimate changes its texts and its derivation block.
 */
export function beyannameRow(context: RowContext): RowBody {
  const { db, user, companyId, period } = context;
  const { year } = period;
  const real = declarationsOfYear(db, period, ['verildi', 'taslak']);
  const estimates = declarationsOfYear(db, period, ['turetilmis']);
  const [latest, estimate] = [real, estimates].map((rows) => latestBy(rows, ({ updatedAt }) => updatedAt));
  const kinds = [...new Set(estimates.map(({ kind }) => DECLARATION_KIND_LABELS[kind]))].join(', ');
  // Finds the first declaration node that is still at work or has failed. It is used only when
  // there is no estimate, as an existing estimate says more.
  const pending = declarationNodes(context).find(
    ({ durum }) => durum === 'turetiliyor' || durum === 'turetilemedi',
  );
  const turetme = estimate
    ? note(
        'turetildi',
        `Beyanname tahmini ${kinds} için mizandan türetildi · ${formatDateTime(estimate.updatedAt)} · tahmini (mizandan). Gerçek beyanname gelince yerini bırakır.`,
        REAL_DECLARATION,
      )
    : pending && blockOf(pending, REAL_DECLARATION);
  // The analysis screen is offered only to users who may open its section; the upload is offered
  // to everyone who sees the row.
  const actions = [
    ...(sectionAccess(user, 'uyum').allowed
      ? [action('ekran', 'Beyanname Analizi', '/uyum/beyanname-analizi')]
      : []),
    action('dosya', 'Dosyadan yükle', UPLOAD_SCREEN),
  ];
  // An estimate alone leaves the row missing, because it doesn't stand in for a filed document.
  if (!latest) {
    const detail = estimate
      ? `${year} yılı için gerçek beyanname belgesi yok; mizandan hesaplanan tahmin var. Gerçek belge için beyanname PDF’ini Belge yükle ile seçin veya tutarları elle girin.`
      : `${year} yılı için kayıtlı beyanname yok. Beyanname PDF’ini Belge yükle ile seçin veya Beyanname Analizi ekranından tutarları elle girin.`;
    return { status: 'eksik', detail, actions, turetme };
  }
  const summary = yilOzeti(db, period);
  // One part per kind: 9 filed of 12 expected with 1 draft gives "9/12 verildi 1 taslak" after the
  // label. Without an expected number, or with zero, only the filed count is written.
  const lines = summary.map(({ label, verilen, beklenen, taslak }) =>
    [
      `${label}:`,
      verilen > 0 && `${verilen}${beklenen ? `/${beklenen}` : ''} verildi`,
      taslak > 0 && `${taslak} taslak`,
    ]
      .filter(Boolean)
      .join(' '),
  );
  // Whose owner pays income tax files no corporate tax return: his year is whole with its monthly ones.
  const isWhole = corporateTaxExemption(taxedTypeOn(requireCompany(db, companyId), period.endDate))
    ? summary.some(({ kind }) => kind === 'kdv1') &&
      summary.every(({ verilen, beklenen }) => verilen >= (beklenen ?? 0))
    : real.some(({ kind, status }) => kind === 'kurumlar' && status === 'verildi');
  // Where corporate tax applies, only a filed return of that kind makes the year whole; a draft
  // doesn't. For the exempt, each kind must reach its expected number, with an unknown number
  // counting as zero. The VAT condition is needed as well, since `every` holds for an empty
  // summary.
  return {
    status: isWhole ? 'var' : 'kismi',
    detail: joinParts(...lines),
    updatedAt: latest.updatedAt,
    sourceLabel: latest.sourceLabel,
    actions,
    turetme,
  };
}
