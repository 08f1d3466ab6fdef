/*
 * Reads no file itself: it points the user to the screen where XML invoices are read and opens
 * that screen on its XML tab.
 */
import { FileTextIcon } from 'lucide-react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { Button } from '#kit/primitives/button.tsx';
import { screenPlace } from '../../app/routes/registry.ts';

/**
 * Used both to name the screen in the text and to open it, so the two cannot differ.
 */
const MUTABAKAT = '/uyum/mutabakat';

/** E-invoices are read where they are matched, many at once. */
export function XmlYolu() {
  return (
    <EmptyState
      icon={FileTextIcon}
      title="e-Faturalar XML faturaları bölümünde okunur"
      description={`${screenPlace(MUTABAKAT)} ekranında XML faturaları sekmesini açın; tek tek ya da ZIP içinde birlikte seçebilirsiniz.`}
      action={<Button onClick={() => openScreen(MUTABAKAT, { sekme: 'xml' })}>XML faturalarını aç</Button>}
    />
  );
}
