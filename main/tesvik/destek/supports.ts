/*
 * Saves support records, builds the view that lists and totals them, and closes the marks that a
 * changed support leaves on calculations. A save compares the input with the stored row, asks for
 * a reason where an existing record changes, writes history and audit, and then marks the impacts.
 * The view reads the records of the chosen companies, decides which may enter the totals, sums
 * those, and qualifies the sums by supports that only an institution's file tells of. The warnings
 * are drawn from the same sets as the totals, so a change to one of these sets alters both.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  DesteklerView,
  DestekOzeti,
  destekEtkiCoz,
} from '#shared/contracts/tesvik/destek/allocations.ts';
import type { destekDestekKaydet } from '#shared/contracts/tesvik/destek/supports.ts';
import type { Steps } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { BENEFIT_KIND_BY_CODE } from '#shared/tesvik/destek/benefit-kinds.ts';
import {
  APPROVED_DECISIONS,
  EXCLUDED_DECISIONS,
  SUMMED_BUCKETS,
} from '#shared/tesvik/destek/support-records.ts';
import { recordedTwice } from '#shared/tesvik/destek/supports/file-records.ts';
import { summarizeSupports } from '#shared/tesvik/destek/supports/summary.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { type FigureDto, figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { destekImpacts, destekSupports } from '../../db/schema/index.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { ROUNDING_MINOR } from '../../db/stores/tesvik/arge/granted.ts';
import { allocatedBySupport } from '../../db/stores/tesvik/destek/allocations.ts';
import { listDestekPrograms } from '../../db/stores/tesvik/destek/catalogue.ts';
import { listDestekParties, listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import {
  type DestekSupportRow,
  listDestekImpacts,
  listDestekSupports,
  supportsOfFiles,
  supportsOutsideTotals,
} from '../../db/stores/tesvik/destek/supports.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { assertSavable } from '../../router/records.ts';
import { outdatedRecords } from '../dosya/outdated-records.ts';
import { type UnrecordedSupport, unrecordedSupports } from '../dosya/unrecorded-supports.ts';
import { changesOfSupport, markImpacts } from './impacts.ts';
import { type ProjelerOptions, shownStatuses } from './projects.ts';
import { checkCatalogRefs, checkChild, openProject } from './refs.ts';

/**
 * The audit trail gets just these three fields, from before and after the save.
 */
const told = ({ decision, amountState, amountMinor }: DestekSupportRow) => ({
  decision,
  amountState,
  amountMinor,
});

/**
 * The checks all come before the first write, and the changes are worked out against the row as it
 * stood before saving. The impacts come last because they need the saved row.
 */
export function saveSupport(
  input: InputOf<typeof destekDestekKaydet>,
  ctx: HandlerContext,
): ResultOf<typeof destekDestekKaydet> {
  // With reason taken out, values holds only what belongs in the support's row. The id and version
  // are left out as well and put back only when an existing record is saved.
  const { companyId, id, version, reason, ...values } = input;
  const { projectId, partyId } = values;
  requireActiveCompany(ctx, companyId);
  const before = id ? requireOwned(ctx, destekSupports, { id, companyId }, 'Destek kaydı') : null;
  if (projectId) openProject(ctx, companyId, projectId, before?.projectId);
  // The earlier party counts as kept only while the project stays the same. Under another project
  // it is null, because a party is checked as a child of its project.
  const keptParty = before?.projectId === projectId ? before.partyId : null;
  checkChild(ctx, companyId, projectId, partyId, 'party', 'partyId', keptParty);
  checkCatalogRefs(ctx, values);
  const changed = changesOfSupport(before, input);
  // A new record needs no reason, and neither does an edit in which changesOfSupport finds nothing
  // to name.
  if (before && changed.length && !reason)
    throw fieldError(
      'reason',
      `Destek kaydında ${changed.join(', ')} değişiyor; denetim izi için gerekçe yazın.`,
    );
  if (before && before.status !== 'aktif')
    throw fieldError('id', 'Arşivdeki destek kaydı düzenlenemez. Önce yeniden etkinleştirin.');
  assertSavable(ctx, input);
  // Without an id the spread adds nothing and a new record is saved; with one, the version that
  // the caller sent goes along.
  const saved = saveWithHistory(
    destekSupports,
    { ...values, companyId, ...(id && { id, version }) },
    ctx.repo,
    reason ?? (before ? 'Destek güncellendi' : 'Destek eklendi'),
  );
  auditRecord(ctx, {
    table: 'destek_supports',
    id: saved.id,
    companyId,
    before: before && told(before),
    after: told(saved),
    ...(reason && { reason }),
  });
  // A new support has no earlier state, so the saved row takes its place.
  return { ...saved, impactCount: markImpacts(ctx, saved, changed, before ?? saved) };
}

/** What the supports come to, with as many sources of each total as anybody reads. */
export const summaryDto = (supports: readonly DestekSupportRow[]): DestekOzeti =>
  figuresToCappedDto(
    summarizeSupports(
      supports.map((support) => ({ ...support, label: support.title, kind: support.benefitKind })),
    ),
  );

const MOST_NAMED = 3;

/**
 * Five supports titled A to E give "A, B, C, 2 tane daha"; three give just their titles.
 */
const nameSome = (supports: readonly UnrecordedSupport[]): string =>
  [
    ...supports.slice(0, MOST_NAMED).map(({ title }) => title),
    ...(supports.length > MOST_NAMED ? [`${supports.length - MOST_NAMED} tane daha`] : []),
  ].join(', ');

/** A total is no whole one while its part that only an institution's file tells of isn't in it. */
function withoutUnrecorded(summary: DestekOzeti, unrecorded: readonly UnrecordedSupport[]): DestekOzeti {
  // Kinds in the 'haric' bucket don't make a total partial, so they are dropped before the buckets
  // are compared.
  const lacking = unrecorded.filter(
    ({ benefitKind }) => BENEFIT_KIND_BY_CODE[benefitKind].bucket !== 'haric',
  );
  // A total that is null, has no value or lacks nothing comes back as it was. Otherwise its value
  // stays but its status becomes 'kismi'. With four missing supports, three titles join the
  // missing list, and the note names the same three and adds "1 tane daha".
  const doubted = (total: FigureDto | null, missing: readonly UnrecordedSupport[]): FigureDto | null =>
    total?.value && missing.length
      ? {
          ...total,
          status: 'kismi',
          missing: [...(total.missing ?? []), ...missing.slice(0, MOST_NAMED).map(({ title }) => title)],
          note: `Destek kaydı olmayan toplamda yok: ${nameSome(missing)}.`,
        }
      : total;
  // A copy, so that the loop doesn't write into the summary that the caller handed in.
  const buckets = { ...summary.buckets };
  for (const bucket of SUMMED_BUCKETS)
    buckets[bucket] = doubted(
      buckets[bucket],
      lacking.filter(({ benefitKind }) => BENEFIT_KIND_BY_CODE[benefitKind].bucket === bucket),
    );
  // A bucket is doubted only by the missing supports of its own kind, the overall total by all
  // that are left in lacking.
  return { ...summary, buckets, benefitTotal: doubted(summary.benefitTotal, lacking) };
}

/**
 * The key type admits null so that a support without a project, party or programme can be looked
 * up directly: no row has a null id, so the answer is undefined and the caller's fallback applies.
 */
const byId = <Row extends { id: string }>(rows: readonly Row[]): ReadonlyMap<string | null, Row> =>
  new Map(rows.map((row) => [row.id, row]));

/**
 * The supports may include archived ones when the view shows them, so both lists below test the
 * status themselves.
 */
function attentionOf(
  supports: readonly (DestekSupportRow & { allocatedMinor: number })[],
  { unknownCount }: DestekOzeti,
  /** Several supports may concern one calculation. */
  concerned: number,
): string[] {
  const refused = supports.filter(
    ({ decision, allocatedMinor, status }) =>
      status === 'aktif' && allocatedMinor > 0 && EXCLUDED_DECISIONS.includes(decision),
  );
  // Whatever rests on the allocations, like the research deduction's base, would count more support than there is. The
  // share of each expense was rounded.
  const overdrawn = supports.filter(
    ({ amountMinor, allocatedMinor, status }) =>
      status === 'aktif' && amountMinor !== null && allocatedMinor > amountMinor + ROUNDING_MINOR,
  );
  // A count of 0 leaves its sentence out. For overdrawn supports the limit itself still passes:
  // with an amount of 100000, allocations of 100000 plus ROUNDING_MINOR give no warning, one more
  // does. An unknown amount is never overdrawn, only counted as unknown.
  return [
    ...(concerned
      ? [`${concerned} kayıtlı hesap, değişen desteklerden etkilendi; işaretleri inceleyip çözün.`]
      : []),
    ...(unknownCount ? [`${unknownCount} desteğin tutarı bilinmiyor; toplamlara sıfır olarak girmedi.`] : []),
    ...refused.map(
      ({ title }) =>
        `"${title}" reddedildi ya da geri alındı ama tahsisleri sürüyor; tahsisleri arşive alın.`,
    ),
    ...overdrawn.map(
      ({ title, amountMinor, allocatedMinor }) =>
        `"${title}" desteğinin tahsisleri (${formatMoneyMinor(allocatedMinor)}) desteğin tutarını (${formatMoneyMinor(amountMinor)}) aşıyor; tahsisleri azaltın ya da tutarı düzeltin.`,
    ),
  ];
}

/**
 * The only pauses are those of outdatedRecords; everything before and after it runs in one go.
 */
export function* buildDesteklerView(
  db: Db,
  { companyIds, includeArchived, today }: ProjelerOptions,
): Steps<DesteklerView> {
  const companies = byId(listCompanies(db, { companyIds, includeArchived }));
  // The later reads take their companies from those found here, so a company that listCompanies
  // leaves out brings in no supports, projects or marks.
  const own = { companyIds: [...companies.values()].map(({ id }) => id) };
  const rows = listDestekSupports(db, { ...own, statuses: shownStatuses(includeArchived) });
  const projects = byId(listDestekProjects(db, own));
  const parties = byId(listDestekParties(db, own));
  const programs = byId(listDestekPrograms(db));
  const allocated = allocatedBySupport(
    db,
    rows.map(({ id }) => id),
  );
  // Each row gets its names and its allocated sum for display. A support without allocations may
  // have no entry in the map and then shows 0.
  const supports = rows.map((support) => ({
    ...support,
    companyName: companies.get(support.companyId)?.name ?? 'Şirket',
    projectCode: projects.get(support.projectId)?.code ?? null,
    projectTitle: projects.get(support.projectId)?.title ?? null,
    partyName: parties.get(support.partyId)?.name ?? null,
    programCode: programs.get(support.programId)?.code ?? null,
    programName: programs.get(support.programId)?.name ?? null,
    allocatedMinor: allocated.get(support.id) ?? 0,
  }));
  const marks = listDestekImpacts(db, { ...own, statuses: includeArchived ? [] : ['aktif'] });
  // Open marks come before resolved ones in the view, and only open ones are warned about. The
  // warning counts calculations, not marks: two supports that concern one calculation make 1.
  const open = marks.filter(({ status }) => status === 'aktif');
  const resolved = marks.filter(({ status }) => status !== 'aktif');
  // Read again without the status filter, for a mark may belong to a support that rows leaves out;
  // its title would otherwise fall back to "Destek".
  const titles = byId(listDestekSupports(db, own));
  const outside = supportsOutsideTotals(db, own.companyIds);
  // The list shows all rows, but only these may enter the totals. The warnings about cancelled
  // projects and outdated records are drawn from them too.
  const counting = rows.filter(({ id }) => !outside.has(id));
  const twice = recordedTwice(counting, supportsOfFiles(db, own.companyIds));
  // Only the typed record of a certain pair leaves the sum, so the file's record still counts. An
  // uncertain pair stays in and gets a warning instead: with 50000 on both sides, a certain pair
  // puts 50000 into the sum and an uncertain one 100000.
  const repeated = new Set(twice.flatMap(({ typed, isCertain }) => (isCertain ? typed.id : [])));
  const outdated = yield* outdatedRecords(db, own.companyIds, today);
  // A 'kesin' amount whose record is outdated passes for 'on_hesap' in the sum. The change is made
  // on a copy, so the list still shows the stored state.
  const summary = summaryDto(
    counting
      .filter(({ id }) => !repeated.has(id))
      .map((support) =>
        outdated.has(support.id) && support.amountState === 'kesin'
          ? { ...support, amountState: 'on_hesap' }
          : support,
      ),
  );
  // A file's support counts as typed when a record of the same company and benefit kind has its
  // project or, if the file names no project, exactly its amount. Without this test the view would
  // report a support as lacking that is already in the totals.
  const unrecorded = unrecordedSupports(db, own.companyIds).flatMap((support) => {
    const { companyId, projectId, benefitKind, amountMinor, title } = support;
    // Somebody may have typed it in place of taking it over from its file.
    const isTyped = counting.some(
      (typed) =>
        typed.companyId === companyId &&
        typed.benefitKind === benefitKind &&
        (projectId ? typed.projectId === projectId : typed.amountMinor === amountMinor),
    );
    if (isTyped) return [];
    // The company's name goes before the title only when the view spans several companies.
    const company = companies.size > 1 ? companies.get(companyId)?.name : undefined;
    return { ...support, title: company ? `${company}: ${title}` : title };
  });
  // Archived rows are left out here, so the warning counts only active supports that the totals
  // pass over.
  const uncounted = rows.filter(({ id, status }) => status === 'aktif' && outside.has(id)).length;
  const active = rows.filter(({ status }) => status === 'aktif').length;
  return {
    asOf: today,
    headline: active ? `${active} destek kaydı var.` : 'Kayıtlı destek yok.',
    attention: [
      ...attentionOf(supports, summary, new Set(open.map(({ calculationId }) => calculationId)).size),
      ...(uncounted
        ? [
            `${uncounted} destek toplamlara girmiyor: proje ortağının desteği ya da projesi veya dosyası arşivde.`,
          ]
        : []),
      ...counting
        .filter(
          ({ status, decision, projectId }) =>
            status === 'aktif' &&
            APPROVED_DECISIONS.includes(decision) &&
            projects.get(projectId)?.phase === 'iptal_edildi',
        )
        .map(
          ({ title }) =>
            `"${title}" iptal edilmiş bir projenin desteği; geri alındıysa kararını güncelleyin, yoksa toplamda kalır.`,
        ),
      ...counting.flatMap(({ id, title }) => {
        // The map holds the difference as text, ready for the sentence. A support without one
        // gives an empty list, which flatMap drops.
        const difference = outdated.get(id);
        return difference
          ? `"${title}": ${difference}; toplam eski kayda göre. Kaydı dosyasının ekranından güncelleyin.`
          : [];
      }),
      ...(unrecorded.length
        ? [
            `Kurum dosyasında onaylanmış ${unrecorded.length} desteğin destek kaydı yok, toplamlara girmiyor: ${nameSome(unrecorded)}. Kaydı dosyasının ekranından oluşturun.`,
          ]
        : []),
      ...twice.map(({ typed, ofFile, isCertain }) =>
        isCertain
          ? `"${typed.title}" toplamlara girmiyor: aynı desteği TÜBİTAK dosyasının "${ofFile.title}" kaydı da tutuyor; birini arşive alın.`
          : `"${typed.title}" ile dosyadan gelen "${ofFile.title}" aynı destek olabilir; öyleyse birini arşive alın, yoksa toplam onu iki kez sayar.`,
      ),
    ],
    next: active
      ? supports.some(
          ({ status, decision, allocatedMinor }) =>
            status === 'aktif' && !EXCLUDED_DECISIONS.includes(decision) && !allocatedMinor,
        )
        ? [
            'Desteklerin karşıladığı gider, zaman ve gelirleri tahsis edin; çakışma kontrolü tahsisleri denetler.',
          ]
        : []
      : ['Alınan ya da başvurulan ilk desteği ekleyin; tutarı bilinmiyorsa "Bilinmiyor" bırakın.'],
    summary: withoutUnrecorded(summary, unrecorded),
    supports,
    impacts: [...open, ...resolved].map((impact) => ({
      ...impact,
      companyName: companies.get(impact.companyId)?.name ?? 'Şirket',
      supportTitle: titles.get(impact.supportId)?.title ?? 'Destek',
    })),
  };
}

/**
 * Closes a mark for good: one that is no longer active is refused, so a second call can't replace
 * the first reason. The reason goes into both the history and the audit trail.
 */
export function resolveImpact(
  { companyId, id, version, reason }: InputOf<typeof destekEtkiCoz>,
  ctx: HandlerContext,
) {
  const { status } = requireOwned(ctx, destekImpacts, { id, companyId }, 'Etki işareti');
  if (status !== 'aktif') throw new ZvError('DOGRULAMA', 'Etki işareti zaten çözülmüş.');
  saveWithHistory(destekImpacts, { id, version, status: 'cozuldu' }, ctx.repo, reason, { action: 'status' });
  auditRecord(ctx, {
    table: 'destek_impacts',
    id,
    companyId,
    before: { status },
    after: { status: 'cozuldu' },
    reason,
  });
  return { ok: true } as const;
}
