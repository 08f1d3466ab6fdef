/*
 * Shows the suggested journal entries of a result together with the selects that decide between
 * their variants. Saved and freshly made choices come from the selections hook, the matching
 * variants are filtered out of the full journal, and the entry list draws what is left. A new
 * choice changes the selections, and the filter runs again on the next render.
 */
import { resolveChoiceValue, selectJournalEntries } from '#shared/vergi/yevmiye/choices.ts';
import { entryTotals, type JournalEntryProposal } from '#shared/vergi/yevmiye/proposal.ts';
import {
  JOURNAL_DISCLAIMER,
  JOURNAL_INTRODUCTION,
  JOURNAL_SECTION_TITLE,
} from '#shared/vergi/yevmiye/texts.ts';
import { Card } from '../fields/card.tsx';
import { SelectField } from '../fields/controlled-fields.tsx';
import { Notice } from '../fields/notice.tsx';
import { errorMessage } from '../messages/error-text.ts';
import { useJournalSelections } from './use-journal-selections.ts';
import { type JournalExportProps, YevmiyeMaddesi, yesNo } from './yevmiye-maddesi.tsx';

interface Props extends JournalExportProps {
  /** Every variant, as the calculation gave them. */
  journal: readonly JournalEntryProposal[] | undefined;
}

/** The suggested entries of a result, in the variant that the company prefers. */
export function YevmiyeKarti({ journal, ...exported }: Props) {
  // The hook sits in the inner component, so without entries no saved choices are asked for.
  return journal?.length ? <JournalCard journal={journal} {...exported} /> : null;
}

/**
 * Remembering already implies a company, so the first case needs no look at hasCompany. Of the
 * other two, a missing company is named before a missing right to edit.
 */
function choiceNote(hasCompany: boolean, remembers: boolean): string {
  if (remembers) return 'Seçimleriniz bu şirket için hatırlanır ve PDF çıktısında da kullanılır.';
  return hasCompany
    ? 'Düzenleme yetkiniz olmadığı için seçimleriniz yalnız bu ekranda geçerlidir.'
    : 'Şirket seçili olmadığı için seçimleriniz yalnız bu ekranda geçerlidir; şirket seçildiğinde şirket için hatırlanır.';
}

function JournalCard({ journal, ...exported }: Props) {
  const { selections, choose, remembers, error } = useJournalSelections(exported.companyId);
  // Filters afresh from the full journal, so going back to an earlier choice brings its entries
  // back.
  const entries = selectJournalEntries(journal, selections);
  // A choice under which no entry remains must stay in reach, or there would be no way back.
  const asking = entries.length ? entries : (journal ?? []);
  // Several entries can ask the same question; keyed by the choice, it gets one select. A repeated
  // key keeps its first place in the order but takes the later entry's options.
  const choices = new Map(
    asking.flatMap((entry) => entry.choices ?? []).map((choice) => [choice.key, choice]),
  );
  // With no entry left, every() holds, so the balance attribute then reads 'evet'.
  return (
    <div
      data-yevmiye="kart"
      data-yevmiye-dengeli={yesNo(entries.every((entry) => entryTotals(entry).balanced))}
      className="grid min-w-0"
    >
      <Card title={JOURNAL_SECTION_TITLE} description={JOURNAL_INTRODUCTION} className="min-w-0">
        {choices.size > 0 && (
          <div className="grid gap-2">
            <div className="grid grid-cols-[repeat(auto-fill,minmax(17rem,1fr))] gap-4">
              {Array.from(choices.values(), (choice) => (
                <SelectField
                  key={choice.key}
                  label={choice.label}
                  options={choice.options}
                  value={resolveChoiceValue(choice, selections)}
                  onChange={(value) => choose(choice.key, value)}
                />
              ))}
            </div>
            <p className="text-muted text-xs">{choiceNote(Boolean(exported.companyId), remembers)}</p>
          </div>
        )}
        {error && <Notice tone="warning">{errorMessage(error)}</Notice>}
        <YevmiyeMaddesi entries={entries} {...exported} />
        <p className="text-muted text-xs">{JOURNAL_DISCLAIMER}</p>
      </Card>
    </div>
  );
}
