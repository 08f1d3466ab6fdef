/*
 * Draws the file choice of an import: help, a button, a box about the picked file and a note. It
 * holds no state; the parent picks the file on `onPick` and reports back through `picking` and
 * `file`. The button is tied to the 'import' permission and the given module.
 */
import type { ReactNode } from 'react';
import type { ModuleId } from '#shared/access/modules.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { ActionButton } from '../page/action-button.tsx';

interface Props {
  help: string;
  module: ModuleId;
  /**
   * Null until a file is picked; `content` and `children` are shown only along with it.
   */
  file: { fileName: string; sizeBytes: number } | null;
  /** What was read of the file; follows its size. */
  content: string;
  /**
   * Disables the button, and its label wins over the other two: picking a second file also reads
   * 'Dosya okunuyor…'.
   */
  picking: boolean;
  onPick(): void;
  note: string;
  /** What there is to say of the picked file. */
  children?: ReactNode;
}

/** The first step of an import. */
export function FileStep({ help, module, file, content, picking, onPick, note, children }: Props) {
  return (
    <div className="grid gap-3">
      <h3 className="font-semibold">1. Dosyayı seçin</h3>
      <p className="text-sm">{help}</p>
      <div>
        <ActionButton
          permission="import"
          module={module}
          variant={file ? 'outline' : undefined}
          disabled={picking}
          onClick={onPick}
        >
          {picking ? 'Dosya okunuyor…' : file ? 'Başka dosya seç' : 'Dosya seç'}
        </ActionButton>
      </div>
      {file && (
        <div className="grid gap-1 rounded-md border bg-sunken p-3 text-sm">
          <div className="wrap-anywhere font-medium">{file.fileName}</div>
          <div className="text-muted">{`${formatFileSize(file.sizeBytes)} · ${content}`}</div>
          {children}
        </div>
      )}
      <p className="text-muted text-xs">{note}</p>
    </div>
  );
}
