/*
 * Builds the support claims tab of a file as two tables: the claims, and beneath them the expense
 * lines of all shown claims in one flat list. Each line travels with its claim, because its forms
 * and its list of problems need the claim as well. Lines are added from a claim's row, so the
 * second table has no add button.
 */
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { TkdDetay } from '#shared/contracts/tesvik/tubitak/views.ts';
import {
  isContracted,
  TKD_CLAIM_STATUS_LABELS,
  TKD_REVIEW_OUTCOME_LABELS,
  type TkdClaimStatus,
} from '#shared/tesvik/tubitak/codes.ts';
import { formAction, shownOf } from '../dosya/tab.ts';
import { claimForm, claimLineForm } from './forms.ts';
import type { TabProps } from './tab.ts';

type Claim = TkdDetay['claims'][number];
/**
 * Pairs a line with its claim, since the claim number and the issues are held by the claim and not
 * by the line.
 */
interface Line {
  claim: Claim;
  line: Claim['lines'][number];
}

const CLAIM_TONES: Readonly<Record<TkdClaimStatus, Tone>> = {
  hazirlaniyor: 'neutral',
  gonderildi: 'info',
  inceleniyor: 'info',
  karar_verildi: 'warning',
  odendi: 'success',
  kapandi: 'neutral',
};

const ofClaim = columnsOf<Claim>();
/**
 * Counts the issues of one severity and turns 0 into null, so a claim with two 'engel' issues and
 * no 'uyari' yields 2 and null, not 2 and 0.
 */
const issuesOf = ({ issues }: Claim, severity: string) =>
  issues.filter((issue) => issue.severity === severity).length || null;
const CLAIM_COLUMNS = [
  ofClaim.text('Talep', ({ claimNo }) => claimNo),
  ofClaim.status(TKD_CLAIM_STATUS_LABELS, ({ claimStatus }) => claimStatus, 'Durum', CLAIM_TONES),
  ofClaim.date('Talep tarihi', ({ requestedOn }) => requestedOn),
  ofClaim.date('Karar tarihi', ({ decisionOn }) => decisionOn, { givesWay: true }),
  ofClaim.money('Ödenmemiş gider', ({ unpaidMinor }) => unpaidMinor),
  ofClaim.money('Hak edilen', ({ entitledMinor }) => entitledMinor),
  ofClaim.count('Engel', (claim) => issuesOf(claim, 'engel')),
  ofClaim.count('Uyarı', (claim) => issuesOf(claim, 'uyari')),
];

const ofLine = columnsOf<Line>();
/**
 * The review column looks up a label only when an outcome exists. The last column gathers the
 * claim's issues whose lineId is this line's id and joins their messages with a space; issues that
 * belong to no line still count in the claim table.
 */
const LINE_COLUMNS = [
  ofLine.text('Talep', ({ claim }) => claim.claimNo),
  ofLine.text('Gider sınıfı', ({ line }) => line.expenseClass),
  ofLine.text('Açıklama', ({ line }) => line.description, { givesWay: true }),
  ofLine.money('Tutar', ({ line }) => line.amountMinor),
  ofLine.money('Ödenen', ({ line }) => line.paidMinor, { givesWay: true }),
  ofLine.text('İnceleme', ({ line }) => line.reviewOutcome && TKD_REVIEW_OUTCOME_LABELS[line.reviewOutcome], {
    givesWay: true,
  }),
  ofLine.money('Kabul edilen', ({ line }) => line.reviewedOkMinor),
  ofLine.text(
    'Eksikler',
    ({ claim, line }) =>
      claim.issues
        .filter(({ lineId }) => lineId === line.id)
        .map(({ message }) => message)
        .join(' '),
    { wrap: true, maxWidth: '24rem' },
  ),
];

const NO_CONTRACT = 'Destek talebi yalnız sözleşmeli dosyaya eklenir.';

/**
 * The same archive switch filters claims first and then the lines of the claims that remain, so
 * the lines of a hidden claim don't appear either.
 */
export function ClaimsTab(tab: TabProps) {
  const { view, query, actions, frozen, includeArchived } = tab;
  const claims = shownOf(view.claims, includeArchived);
  // A reason text blocks adding and null allows it. The frozen reason takes precedence; failing
  // that, a file without a contract gets its own reason. This covers the add button, while row
  // actions built with formAction receive the whole tab.
  const blocked = frozen ?? (isContracted(view.file) ? null : NO_CONTRACT);
  return (
    <div className="grid grid-cols-1 gap-5">
      <RecordSection
        module="tesvik"
        query={query}
        title="Destek talepleri"
        storageKey="tesvik.tubitak-talepler"
        data={claims}
        columns={CLAIM_COLUMNS}
        recordOf={(claim) => claim}
        add={{ label: 'Talep ekle', disabledReason: blocked, run: () => actions.open(claimForm(view)) }}
        empty="Kuruma vereceğiniz ilk istek formunu ekleyin."
        rowActions={(claim) => [
          formAction(tab, 'Gider satırı ekle', claim, () => claimLineForm(view, claim)),
          formAction(tab, 'Düzenle', claim, () => claimForm(view, claim)),
          actions.statusAction(claim, 'talep', `${claim.claimNo} talebi`),
        ]}
      />
      <RecordSection
        module="tesvik"
        query={query}
        title="Gider satırları"
        storageKey="tesvik.tubitak-talep-satirlari"
        data={claims.flatMap((claim) =>
          shownOf(claim.lines, includeArchived).map((line): Line => ({ claim, line })),
        )}
        columns={LINE_COLUMNS}
        recordOf={({ line }) => line}
        empty="Talebin satırından gider ekleyin."
        rowActions={({ claim, line }) => [
          formAction(tab, 'Düzenle', line, () => claimLineForm(view, claim, line)),
          actions.statusAction(line, 'talep-satiri', 'Gider satırı'),
        ]}
      />
    </div>
  );
}
