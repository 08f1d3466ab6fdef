/*
 * Shows one reconciliation result, either just computed or saved, with its summary cards, notes
 * and tabbed tables. Which of the two it is follows from the fields present in the shown value: a
 * request brings the save button, an id brings the report button and the general assessment note.
 * Saving sends the request and a title to the API and passes the answer to onSaved, so the parent
 * decides what is shown next. The selected tab is the only state of the view itself; the save
 * drawer keeps its own.
 */
import { useState } from 'react';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { RecordFormDrawer } from '#kit/form/record-form-drawer.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { countsOf } from '#shared/beyanname/mutabakat/matching/outcome.ts';
import { daysOf } from '#shared/beyanname/mutabakat/report.ts';
import type { MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { MUTABAKAT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import type { MatchRequest } from './match-form.tsx';
import { CounterpartiesTable, DeclarationTest, DocumentsTable } from './result-tables.tsx';

/** A result that was just computed, with what was asked; or a saved one. */
export type ShownResult = { result: MutabakatSonucu } & (
  | { request: MatchRequest }
  | { id: string; title: string }
);

/**
 * The const assertion keeps the values as literals, from which Part is derived; a new tab added
 * here also needs its branch inside the TabBar below.
 */
const PARTS = [
  { value: 'belgeler', label: 'Belgeler' },
  { value: 'taraflar', label: 'Karşı taraflar' },
  { value: 'beyan', label: 'KDV beyanı' },
] as const;
type Part = (typeof PARTS)[number]['value'];

interface Props {
  companyId: string;
  shown: ShownResult;
  /**
   * Receives the saved form of the result, which carries an id and title in place of the request.
   */
  onSaved(saved: ShownResult): void;
}

/**
 * The header, the buttons and the tables depend on the same two-way split of ShownResult, tested
 * with the in operator so that TypeScript narrows the type in each branch.
 */
export function ResultView({ companyId, shown, onSaved }: Props) {
  const { result } = shown;
  const { ozet, dosya, muavin, hesapOneki, beyan } = result;
  // Holds what the user last clicked, which may not be available for the result now shown; render
  // from part instead.
  const [chosen, setChosen] = useState<Part>('belgeler');
  // The declaration tab is left out when the test does not apply to this result.
  const parts = PARTS.filter(({ value }) => value !== 'beyan' || beyan.uygulanir);
  // Falls back without touching the state. If chosen is "beyan" and a new result has uygulanir
  // false, parts holds two tabs and part becomes "belgeler"; when a later result allows the
  // declaration test again, that tab returns.
  const part = parts.some(({ value }) => value === chosen) ? chosen : 'belgeler';
  // Null marks an unsaved result. CounterpartiesTable uses it to block letters until there is a
  // record to refer to.
  const savedId = 'id' in shown ? shown.id : null;
  // Shared by the report button and the assessment note so that both refer to the same record.
  // Both are rendered for saved results only, so kayit is not null where this is used.
  const report = { code: MUTABAKAT_REPORT_CODE, params: { sirket: companyId, kayit: savedId } };
  // These counts fill the card subtitles, while the amounts on the cards come from ozet.
  const { matchedCount, partialCount, unmatchedCount } = countsOf(result);
  return (
    <section aria-label="Mutabakat sonucu" className="grid min-w-0 grid-cols-1 gap-3">
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold">
            {'title' in shown ? shown.title : 'Eşleştirme sonucu (kaydedilmedi)'}
          </h2>
          <p className="truncate text-muted text-xs">
            {[dosya.fileName, `${muavin.label}, ${hesapOneki}`, daysOf(result)].join(' · ')}
          </p>
        </div>
        {'request' in shown ? (
          <SaveButton {...shown} onSaved={onSaved} />
        ) : (
          <RaporAlDugmesi {...report} baslik="e-Fatura mutabakat raporu" />
        )}
      </div>
      {savedId && <GenelDegerlendirmeNotu {...report} />}
      <div className="grid grid-cols-3 gap-3">
        <KpiCard
          title="Fatura listesi"
          value={ozet.faturaToplam}
          subtitle={`${formatInteger(matchedCount)} belge eşleşti.`}
        />
        <KpiCard
          title="Muavindeki faturalar"
          value={ozet.muavinToplam}
          subtitle={`${formatInteger(partialCount)} belgenin tutarı farklı.`}
        />
        <KpiCard
          title="Fark (liste − muavin)"
          value={ozet.toplamFark}
          subtitle={`${formatInteger(unmatchedCount)} belge tek tarafta.`}
        />
      </div>
      <NoteList notes={result.uyarilar} tone="warning" />
      <TabBar<Part> tabs={parts} value={part} onChange={setChosen}>
        {part === 'belgeler' && <DocumentsTable companyId={companyId} result={result} />}
        {part === 'taraflar' && (
          <CounterpartiesTable companyId={companyId} result={result} savedId={savedId} />
        )}
        {part === 'beyan' && <DeclarationTest companyId={companyId} result={result} />}
      </TabBar>
      <NoteList notes={result.notlar} />
    </section>
  );
}

/**
 * Extract picks the variant of ShownResult that has a request, so this button cannot be rendered
 * for a saved result. The drawer first runs build, which trims the title ("  Mart " becomes
 * "Mart"), and then mutate with that payload. The request is sent rather than the computed rows.
 * Because mutateAsync is awaited, a failed save rejects before onSaved is reached and the unsaved
 * result stays in place.
 */
function SaveButton({
  result,
  request,
  onSaved,
}: Extract<ShownResult, { request: unknown }> & Pick<Props, 'onSaved'>) {
  const [open, setOpen] = useState(false);
  const save = useApiMutation('mutabakat.kaydet');
  return (
    <>
      <ActionButton permission="create" module="uyum" onClick={() => setOpen(true)}>
        Mutabakatı kaydet
      </ActionButton>
      <RecordFormDrawer
        open={open}
        onOpenChange={setOpen}
        title="Mutabakatı kaydet"
        description="Sonuç bu hâliyle saklanır; liste ya da muavin sonradan değişse de değişmez."
        initial={{ title: `${result.hesapOneki} mutabakatı, ${daysOf(result)}` }}
        fields={[{ key: 'title', label: 'Başlık', kind: 'text', required: true, wide: true }]}
        successMessage="Mutabakat kaydedildi. Rapor ve karşı taraf mektupları artık alınabilir."
        build={({ title }) => ({ errors: {}, payload: String(title).trim() })}
        mutate={async (title) => onSaved(await save.mutateAsync({ title, note: null, eslestirme: request }))}
      />
    </>
  );
}
