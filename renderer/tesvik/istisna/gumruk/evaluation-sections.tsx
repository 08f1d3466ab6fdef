/*
 * Displays the evaluation of a customs exemption file in three sections: its stages with the next
 * steps, its taxes, and its document with the approvals. The sections take their data from the
 * file's detail; they neither fetch nor change anything. Sums and states come ready from the
 * evaluation, and the code here chooses labels, tones and texts for them. Notes that several taxes
 * share are shown once.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { GumrukDetail } from '#shared/contracts/tesvik/istisna/gumruk.ts';
import { DOCUMENT_STATE_LABELS } from '#shared/tesvik/istisna/gumruk/evaluation.ts';
import { GUMRUK_APPROVAL_LABELS, GUMRUK_DOC_TYPES } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { typedQuantity } from '../decimal-text.ts';
import { DOCUMENT_STATE_TONES } from './sections.ts';
import { StageList } from './stage-list.tsx';

/**
 * Asks for the evaluation alone, so the stages and the taxes can be shown without the rest of the
 * detail.
 */
type Props = Pick<GumrukDetail, 'evaluation'>;
/**
 * Taken from the contract, so it follows changes there. TaxCell derives one status from the
 * assessment and uses it for each amount in the row. With assessedKnown false, an assessed sum of
 * 100000 marks the whole row 'kismi' and a sum of 0 marks it 'eksik', even in the column of what
 * was paid. A bare zero is thus not taken for a final one.
 */
type Tax = GumrukDetail['evaluation']['taxes'][number];

/**
 * Blockers stand before warnings in one list, so what prevents closing is read first. canClose
 * only chooses the sentence, as closing itself is done by editing the file. When it is false the
 * file may be closed already, which is why that text names both cases.
 */
export const StagesSection = ({ evaluation }: Props) => (
  <section className="grid items-start gap-4 lg:grid-cols-[3fr_2fr]">
    <StageList stages={evaluation.stages} />
    <div className="grid gap-4">
      <NoteList tone="warning" notes={[...evaluation.blockers, ...evaluation.warnings]} />
      <Card title="Sonraki adımlar">
        <BulletList items={evaluation.nextActions} emptyText="Bekleyen adım yok." />
        <p className="text-muted text-sm">
          {evaluation.canClose
            ? 'Dosya kapatılabilir: "Düzenle" ile durumunu "Kapandı" yapın.'
            : 'Dosya şu an kapatılamaz ya da zaten kapalı; bakiye tükenince ya da belgenin süresi dolunca kapatılır.'}
        </p>
      </Card>
      <NoteList notes={evaluation.fxNotes} />
    </div>
  </section>
);

/** While a line lacks its assessment no sum is final; without any assessment there is none. */
const TaxCell = ({ tax, minor }: { tax: Tax; minor: number }) => (
  <td>
    <MoneyCell minor={minor} status={tax.assessedKnown ? 'kesin' : tax.assessedMinor ? 'kismi' : 'eksik'} />
  </td>
);

/** Every tax by itself: what the document waives, what is still open, and what is due. */
export const TaxesSection = ({ evaluation: { taxes, offPurpose } }: Props) => (
  <section className="grid gap-4">
    <PlainTable
      caption="Vergi kalemleri"
      headers={['Vergi', 'Tahakkuk', 'Muaf', 'Muafiyeti doğrulanmayan', 'Ödenecek', 'Ödenen']}
    >
      {taxes.map((tax) => (
        <tr key={tax.kind}>
          <th scope="row">
            {tax.label}
            <span className="block max-w-md text-muted text-xs">{tax.basis}</span>
          </th>
          <TaxCell tax={tax} minor={tax.assessedMinor} />
          <TaxCell tax={tax} minor={tax.exemptConfirmedMinor} />
          <TaxCell tax={tax} minor={tax.exemptUnverifiedMinor} />
          <TaxCell tax={tax} minor={tax.payableMinor} />
          <TaxCell tax={tax} minor={tax.paidMinor} />
        </tr>
      ))}
    </PlainTable>
    <Card title="Vergi notları">
      <BulletList items={[...new Set(taxes.flatMap(({ notes }) => notes))]} emptyText="" />
    </Card>
    {offPurpose.map(({ itemId, label, qty, forgone, note }) => (
      <Card key={itemId} title={`Amaç dışı kullanım: ${label}`} description={`${typedQuantity(qty)} birim`}>
        {forgone.length > 0 && (
          <FactList
            items={Object.fromEntries(
              forgone.map((tax) => [tax.label, <MoneyCell key={tax.kind} minor={tax.amountMinor} />]),
            )}
          />
        )}
        <p className="text-muted text-sm">{note}</p>
      </Card>
    ))}
  </section>
);

/**
 * For facts the user is still expected to supply: null shows a muted placeholder instead of an
 * empty entry. Only null and undefined count as missing, so an empty string would be shown as it
 * is.
 */
const asked = (value: string | null) => value ?? <span className="text-muted">{BILGI_BEKLENIYOR}</span>;

/**
 * Sets the facts of the document beside those of its approval. Values that pass through asked are
 * marked as awaited when missing; the others, such as the approval letter and its date, are handed
 * over without a placeholder, since they may rightly be absent.
 */
export function DocumentSection({ evaluation: { document }, file, pathwayBasis, roles }: GumrukDetail) {
  // Undefined when the file names no role or one that isn't in the list; the entry for the
  // approver then has no value.
  const approver = roles.find(({ code }) => code === file.approverRole);
  // A document type code without a match in the list is shown as the code itself, and only a
  // missing code gives the placeholder. Dates are formatted behind &&, which passes a null on to
  // asked instead of to formatDate. The messages are mere information while the state is 'gecerli'
  // and become a warning in any other state.
  return (
    <section className="grid items-start gap-4 lg:grid-cols-2">
      <Card
        title="Muafiyet belgesi"
        description={pathwayBasis}
        actions={
          <StatusBadge
            label={DOCUMENT_STATE_LABELS[document.state]}
            tone={DOCUMENT_STATE_TONES[document.state]}
          />
        }
      >
        <FactList
          items={{
            'Belge türü': asked(
              GUMRUK_DOC_TYPES.find(({ code }) => code === file.docTypeCode)?.label ?? file.docTypeCode,
            ),
            Numarası: asked(file.docNo),
            Tarihi: asked(file.docDate && formatDate(file.docDate)),
            Geçerlilik: asked(file.docValidUntil && formatDate(file.docValidUntil)),
            'Türü doğrulandı': file.docVerifiedOn && formatDate(file.docVerifiedOn),
          }}
        />
        <NoteList tone={document.state === 'gecerli' ? 'info' : 'warning'} notes={document.messages} />
        {document.catalogNote && <p className="text-muted text-sm">{document.catalogNote}</p>}
      </Card>
      <Card title="Onay rolleri" description="Onay makamlarını güncel yönetmelikten doğrulayın.">
        <FactList
          items={{
            'Onay aşaması': asked(file.approvalStage && GUMRUK_APPROVAL_LABELS[file.approvalStage]),
            'Onay makamı': approver?.label,
            'Onay yazısı': file.approvalRef,
            'Onay tarihi': file.approvalDate && formatDate(file.approvalDate),
          }}
        />
        <ul className="grid gap-2 text-sm">
          {roles.map(({ code, label, note }) => (
            <li key={code}>
              <span className="font-medium">{label}</span>
              <span className="block text-muted">{note}</span>
            </li>
          ))}
        </ul>
      </Card>
    </section>
  );
}
