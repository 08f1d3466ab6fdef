/*
 * Searches the program's records by words, across banks, cheques, customers, incentive files,
 * legislation and more. A table holds one finder for each kind of record: the module it needs, at
 * times a further rule, and a function that turns stored rows into results of one common shape.
 * searchRecords goes through the table in order, skips the kinds that the user may not read,
 * filters what the others list, and adds company names at the end. It is a generator that pauses
 * between kinds, so its caller has to drive it to the end to get the result. A new kind of record
 * needs an entry in the table and no change to the search.
 */
import type { ModuleId } from '#shared/access/modules.ts';
import { sectionAccess } from '#shared/access/section-access.ts';
import { COLLATERAL_TYPE_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import type { Labeler } from '#shared/banka/kredi/labeler.ts';
import type { RecordResult } from '#shared/contracts/ozet/genelbakis.ts';
import type { Steps } from '#shared/data/steps.ts';
import { CHEQUE_STATUS_LABELS } from '#shared/nakit/records/cheques.ts';
import { ARGE_IND_CENTER_KIND_LABELS, ARGE_IND_FILE_PHASE_LABELS } from '#shared/tesvik/arge/records.ts';
import { PROJECT_PHASE_LABELS } from '#shared/tesvik/destek/projects.ts';
import { GIRIS_DEAL_KIND_LABELS, GIRIS_DEAL_PHASE_LABELS } from '#shared/tesvik/girisim/deal-values.ts';
import { GIRIS_IP_STAGE_LABELS, GIRIS_IP_TYPE_LABELS } from '#shared/tesvik/girisim/ip-values.ts';
import { GUMRUK_FILE_STATUS_LABELS } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { KOS_STAGE_LABELS, KOS_SUBPROGRAM_LABELS } from '#shared/tesvik/kosgeb/codes.ts';
import { KURULUS_KIND_LABELS, KURULUS_PHASE_LABELS } from '#shared/tesvik/kurulus/vocabulary.ts';
import { ARGE_PATHWAY_LABELS } from '#shared/tesvik/personel/records.ts';
import { TGB_STAGE_LABELS } from '#shared/tesvik/teknokent/records.ts';
import { TKD_STAGE_LABELS } from '#shared/tesvik/tubitak/codes.ts';
import { TESVIK_CERTIFICATE_STATUS_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { YMM_FILE_PHASE_LABELS } from '#shared/uyum/ymm/files.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { loadLabeler } from '../../banka/risk/risk-data.ts';
import type { Db } from '../../db/connection.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { listBankProcesses } from '../../db/stores/banka/bank-processes.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { listCollaterals } from '../../db/stores/banka/collaterals.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { listMevzuatAdlari } from '../../db/stores/mevzuat/depo/documents.ts';
import { listMevzuatArastirmalari } from '../../db/stores/mevzuat/research.ts';
import { listCustomers } from '../../db/stores/musteri/customers.ts';
import { listCheques } from '../../db/stores/nakit/cheques.ts';
import { listArgeIndCenters } from '../../db/stores/tesvik/arge/records.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { listOpenDdFiles } from '../../db/stores/tesvik/doviz/files.ts';
import { listGirisDeals, listGirisIpAssets } from '../../db/stores/tesvik/girisim/records.ts';
import { listIstisnaGumrukFiles } from '../../db/stores/tesvik/istisna/gumruk.ts';
import { listKosFiles } from '../../db/stores/tesvik/kosgeb/records.ts';
import { listKurulusProcesses } from '../../db/stores/tesvik/kurulus.ts';
import { listArgePersonnel } from '../../db/stores/tesvik/personel/records.ts';
import { listTgbProjects } from '../../db/stores/tesvik/teknokent/records.ts';
import { listTkdFiles } from '../../db/stores/tesvik/tubitak/records.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { listIncentiveAssessments } from '../../db/stores/tesvik/yatirim/lifecycle.ts';
import { listYmmFiles } from '../../db/stores/uyum/ymm.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { customerAccessOf } from '../../users/customer-access.ts';

/** Finds the records of one kind among the companies that the caller may see. */
interface RecordFinder {
  /**
   * Checked against the user's access before the list runs, so the rows of a closed module are not
   * even read.
   */
  module: ModuleId;
  /** A rule of the records' own, beyond their module. */
  allows?(ctx: HandlerContext): boolean;
  /** Every record of the kind; the search keeps those whose texts hold all of its words. */
  list(db: Db, companyIds: readonly string[] | undefined, labeler: Labeler): RecordResult[];
}

/**
 * Leaves out null, undefined and empty parts, so no separator is left hanging: a contract without
 * a number shows its product type alone. With no parts left it gives an empty text. The search
 * reads titles and subtitles, so what is joined into them can also be found.
 */
const joined = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ');

/** In the order in which they are shown: one entry for each kind of record. */
const RECORD_FINDERS: readonly RecordFinder[] = [
  {
    module: 'banka',
    // Banks belong to no company, so the reach of the user is not applied and the results carry no
    // companyId. Access to the module is the one condition.
    list: (db) => listBanks(db).map(({ id, name }) => ({ kind: 'banka', id, title: name, reference: name })),
  },
  {
    module: 'banka',
    // Closed products are found too and marked as such; for active ones the spread of false adds
    // no label. The reference falls back to the product type when there is no contract number.
    list: (db, companyIds, labeler) =>
      listProducts(db, { companyIds, statuses: ['aktif', 'kapali'] }).map(
        ({ id, companyId, bankId, productType, contractNo, counterparty, status }) => ({
          kind: 'urun',
          id,
          companyId,
          title: joined(productType, contractNo),
          subtitle: joined(labeler.bank(bankId), counterparty),
          reference: contractNo ?? productType,
          ...(status === 'kapali' && { statusLabel: 'Kapalı' }),
        }),
      ),
  },
  {
    module: 'nakit',
    // No status is asked for here; the label says where each cheque stands. The amount and due
    // date are put into the subtitle as displayed, so a query has to match that form of them.
    list: (db, companyIds) =>
      listCheques(db, { companyIds }).map(
        ({ id, companyId, direction, chequeNo, counterparty, amountMinor, currency, dueDate, status }) => ({
          kind: 'cek',
          id,
          companyId,
          direction,
          title: joined(chequeNo, counterparty),
          subtitle: joined(formatMoneyMinor(amountMinor, currency), formatDate(dueDate)),
          reference: chequeNo,
          statusLabel: CHEQUE_STATUS_LABELS[status],
        }),
      ),
  },
  {
    module: 'musteri',
    // Customers have an access rule of their own besides the module. searchRecords asks it before
    // listing, so a refusal leaves the whole kind out.
    allows: (ctx) => customerAccessOf(ctx).allowed,
    // This store's option takes null where the finders hold undefined, so the value is converted
    // and not passed on as it is.
    list: (db, companyIds) =>
      listCustomers(db, { companyIds: companyIds ?? null, includeClosed: true }).map(
        ({ id, companyId, title, taxNo, city, status }) => ({
          kind: 'musteri',
          id,
          companyId,
          title,
          subtitle: joined(taxNo, city),
          reference: title,
          ...(status === 'kapali' && { statusLabel: 'Kapalı' }),
        }),
      ),
  },
  {
    module: 'banka',
    // A collateral need not have a bank, and its subtitle is then empty. The reference takes the
    // first of document number, counterparty and type label that is not null, so there is
    // something to call the record by.
    list: (db, companyIds, labeler) =>
      listCollaterals(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, bankId, collateralType, documentNo, counterparty }) => ({
          kind: 'teminat',
          id,
          companyId,
          title: joined(COLLATERAL_TYPE_LABELS[collateralType], documentNo, counterparty),
          subtitle: joined(bankId && labeler.bank(bankId)),
          reference: documentNo ?? counterparty ?? COLLATERAL_TYPE_LABELS[collateralType],
        }),
      ),
  },
  {
    module: 'banka',
    // The subject serves as both title and reference, hence the rename while destructuring.
    list: (db, companyIds, labeler) =>
      listBankProcesses(db, { companyIds }).map(({ id, companyId, bankId, subject: title }) => ({
        kind: 'surec',
        id,
        companyId,
        title,
        subtitle: joined(bankId && labeler.bank(bankId)),
        reference: title,
      })),
  },
  {
    module: 'tesvik',
    // Certificates whose status is not among the usable ones are not found. The fixed words in the
    // subtitle are searched as well, so a query for "yatırım" matches all of these certificates,
    // up to the cap for one kind.
    list: (db, companyIds) =>
      listIncentiveCertificates(db, { companyIds, statuses: USABLE_CERTIFICATE_STATUSES }).map(
        ({ id, companyId, certificateNo, subject, status }) => ({
          kind: 'tesvik_belgesi',
          id,
          companyId,
          title: certificateNo,
          subtitle: joined('Yatırım teşvik belgesi', subject),
          reference: certificateNo,
          statusLabel: TESVIK_CERTIFICATE_STATUS_LABELS[status],
        }),
      ),
  },
  {
    module: 'tesvik',
    // The province is part of the subtitle, so an assessment can be found by the place of its
    // investment.
    list: (db, companyIds) =>
      listIncentiveAssessments(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, title, subject, province }) => ({
          kind: 'yatirim_degerlendirmesi',
          id,
          companyId,
          title,
          subtitle: joined('Başvuru öncesi değerlendirme', subject, province),
          reference: title,
        }),
      ),
  },
  {
    module: 'tesvik',
    // The status label tells the phase of the file. That the centre is active is already settled
    // by the filter.
    list: (db, companyIds) =>
      listArgeIndCenters(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, centerKind, name, certificateRef, filePhase }) => ({
          kind: 'arge_merkezi',
          id,
          companyId,
          title: name,
          subtitle: joined(ARGE_IND_CENTER_KIND_LABELS[centerKind], certificateRef),
          reference: name,
          statusLabel: ARGE_IND_FILE_PHASE_LABELS[filePhase],
        }),
      ),
  },
  {
    module: 'tesvik',
    // Code and title are joined, so a query may mix them, such as the code with one word of the
    // title.
    list: (db, companyIds) =>
      listDestekProjects(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, code, title, phase, approvalRef }) => ({
          kind: 'destek_proje',
          id,
          companyId,
          title: joined(code, title),
          subtitle: joined('Destek projesi', approvalRef),
          reference: code,
          statusLabel: PROJECT_PHASE_LABELS[phase],
        }),
      ),
  },
  {
    module: 'tesvik',
    list(db, companyIds) {
      // Read once and kept by id, so that a file finds its project without another query. Unlike
      // the finder of support projects, no status is given here: an active file may belong to a
      // project that is no longer active and still needs its code and title.
      const projects = new Map(
        listDestekProjects(db, { companyIds }).map((project) => [project.id, project]),
      );
      return listTkdFiles(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, projectId, stage, submissionRef, contractNo }) => {
          // May be undefined when the project is not in the list. The title is then empty and the
          // reference falls back to the file's own id, while the subtitle still lets the file be
          // found.
          const project = projects.get(projectId);
          return {
            kind: 'tubitak_dosyasi',
            id,
            companyId,
            title: joined(project?.code, project?.title),
            subtitle: joined('TÜBİTAK dosyası', contractNo ?? submissionRef),
            reference: project?.code ?? id,
            statusLabel: TKD_STAGE_LABELS[stage],
          };
        },
      );
    },
  },
  {
    module: 'tesvik',
    // The title of a file is free text, so the subprogram in the subtitle offers a second way to
    // find it.
    list: (db, companyIds) =>
      listKosFiles(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, title, subprogram, stage }) => ({
          kind: 'kosgeb_dosyasi',
          id,
          companyId,
          title,
          reference: title,
          subtitle: joined('KOSGEB dosyası', KOS_SUBPROGRAM_LABELS[subprogram]),
          statusLabel: KOS_STAGE_LABELS[stage],
        }),
      ),
  },
  {
    module: 'tesvik',
    // A person can be found by reference or by name, but is referred to by the reference alone.
    list: (db, companyIds) =>
      listArgePersonnel(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, personRef, displayName, pathway }) => ({
          kind: 'arge_personeli',
          id,
          companyId,
          title: joined(personRef, displayName),
          subtitle: ARGE_PATHWAY_LABELS[pathway],
          reference: personRef,
        }),
      ),
  },
  {
    module: 'tesvik',
    list: (db, companyIds) =>
      listTgbProjects(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, code, title, zoneName, stage }) => ({
          kind: 'teknokent',
          id,
          companyId,
          title: joined(code, title),
          subtitle: zoneName,
          reference: code,
          statusLabel: TGB_STAGE_LABELS[stage],
        }),
      ),
  },
  {
    module: 'tesvik',
    // The store calls it a label and the result calls it a title, which is also the reference. As
    // with customers, undefined becomes null for this store.
    list: (db, companyIds) =>
      listGirisDeals(db, { companyIds: companyIds ?? null, statuses: ['aktif'] }).map(
        ({ id, companyId, label: title, counterparty, dealKind, phase }) => ({
          kind: 'girisim_finansman',
          id,
          companyId,
          title,
          reference: title,
          subtitle: joined(GIRIS_DEAL_KIND_LABELS[dealKind], counterparty),
          statusLabel: GIRIS_DEAL_PHASE_LABELS[phase],
        }),
      ),
  },
  {
    module: 'tesvik',
    list: (db, companyIds) =>
      listGirisIpAssets(db, { companyIds: companyIds ?? null, statuses: ['aktif'] }).map(
        ({ id, companyId, title, officeRef, ipType, stage }) => ({
          kind: 'fikri_hak',
          id,
          companyId,
          title,
          reference: title,
          subtitle: joined(GIRIS_IP_TYPE_LABELS[ipType], officeRef),
          statusLabel: GIRIS_IP_STAGE_LABELS[stage],
        }),
      ),
  },
  {
    module: 'tesvik',
    // The year is turned into text for the subtitle, so a query such as a title word followed by
    // 2025 narrows the files to that year. Access goes by the incentive module although the store
    // lies under uyum.
    list: (db, companyIds) =>
      listYmmFiles(db, { companyIds, statuses: ['aktif'] }).map(({ id, companyId, title, year, phase }) => ({
        kind: 'ymm_dosyasi',
        id,
        companyId,
        title,
        reference: title,
        subtitle: String(year),
        statusLabel: YMM_FILE_PHASE_LABELS[phase],
      })),
  },
  {
    module: 'tesvik',
    // Two different kinds meet here: the kind of the stored process chooses the subtitle, while
    // the literal kind tells the reader of the results what sort of record this is.
    list: (db, companyIds) =>
      listKurulusProcesses(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, kind, phase, title }) => ({
          kind: 'kurulus',
          id,
          companyId,
          title,
          subtitle: KURULUS_KIND_LABELS[kind],
          reference: title,
          statusLabel: KURULUS_PHASE_LABELS[phase],
        }),
      ),
  },
  {
    module: 'tesvik',
    list: (db, companyIds) =>
      listIstisnaGumrukFiles(db, { companyIds, statuses: ['aktif'] }).map(
        ({ id, companyId, code, title, docNo, fileStatus }) => ({
          kind: 'gumruk_dosya',
          id,
          companyId,
          reference: code,
          title: joined(code, title),
          subtitle: joined('Gümrük muafiyeti', docNo),
          statusLabel: GUMRUK_FILE_STATUS_LABELS[fileStatus],
        }),
      ),
  },
  {
    module: 'uyum',
    // This store takes the companies as a plain argument and lists the open files itself, so no
    // status filter is given.
    list: (db, companyIds) =>
      listOpenDdFiles(db, companyIds).map(({ id, companyId, label: title, formDate }) => ({
        kind: 'doviz_dosya',
        id,
        companyId,
        title,
        subtitle: joined('Döviz dönüşüm desteği', formatDate(formDate)),
        reference: title,
      })),
  },
  {
    module: 'uyum',
    // Read from the shared data and not from the company's database handle directly. Research has
    // no company, so the user's reach plays no part and no company name is added.
    list: (db) =>
      listMevzuatArastirmalari(sharedDataOf(db)).map(({ id, konu, createdAt }) => ({
        kind: 'mevzuat_arastirmasi',
        id,
        title: konu,
        reference: konu,
        subtitle: joined('Mevzuat araştırması', formatDate(createdAt)),
      })),
  },
  {
    module: 'uyum',
    // The number stands in the subtitle, so a law can be found by it: 193 finds the law of that
    // number as well as other documents whose text contains those digits.
    list: (db) =>
      listMevzuatAdlari(sharedDataOf(db)).map(({ id, ad, numara }) => ({
        kind: 'mevzuat_belgesi',
        id,
        title: ad,
        reference: ad,
        subtitle: joined('Mevzuat deposu', numara),
      })),
  },
];

/**
 * Keeps one large kind from crowding out the others: with 22 finders a search returns at most 110
 * records.
 */
const RESULTS_PER_KIND = 5;
const SHORTEST_QUERY = 2;

/**
 * The result is the generator's return value; the yields carry nothing and only mark places to
 * pause.
 */
export function* searchRecords(ctx: HandlerContext, query: string): Steps<RecordResult[]> {
  // Tested before anything is loaded, so the first keystroke of a query costs no reads. Spaces
  // around the query do not count towards the length.
  if (query.trim().length < SHORTEST_QUERY) return [];
  // Should folding leave a space at either end, the split gives an empty word, which every text
  // contains and which therefore changes nothing.
  const words = normalizeForSearch(query).split(/\s+/);
  const companyIds = companyIdsInReach(ctx);
  // Loaded once and shared by the finders and the company names below, instead of once for each
  // record.
  const labeler = loadLabeler(ctx.db);
  // All words must occur, in any order and also as parts of longer words. Reference, status label
  // and company name are not searched, so a word that stands only there finds nothing.
  const matches = ({ title, subtitle }: RecordResult) => {
    // Must go through the same folding as the query; otherwise the words would miss texts that
    // differ in case or in Turkish letters.
    const text = normalizeForSearch(joined(title, subtitle));
    return words.every((word) => text.includes(word));
  };
  const found: RecordResult[] = [];
  // The functions are taken out of their entry and called on their own, so a finder must not rely
  // on "this".
  for (const { module, allows, list } of RECORD_FINDERS) {
    // A finder without a rule of its own counts as allowed; the module has to be open in either
    // case.
    if (!sectionAccess(ctx.user, module).allowed || !(allows?.(ctx) ?? true)) continue;
    // The cut comes after the filter. Cutting first would search just the first five rows of each
    // kind.
    found.push(...list(ctx.db, companyIds, labeler).filter(matches).slice(0, RESULTS_PER_KIND));
    // Each kind is listed and filtered in one go, so the longest time without a pause is that of
    // the largest kind.
    yield;
  }
  // Names are added after the cut, for the records kept. Those without a company, such as banks
  // and legislation, get no companyName.
  return found.map((record) => ({
    ...record,
    ...(record.companyId && { companyName: labeler.company(record.companyId) }),
  }));
}
