/*
 * Names the booklet's files and finds the folder they are served from. The caller's folder comes
 * first, then `ZV_HELP_DIR`, then the `resources/help` folders near the code and beside the
 * executable.
 */
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const HELP_HTML_FILE = 'Zevra-Kullanim-Kitapcigi.html';
export const HELP_PDF_FILE = 'Zevra-Kullanim-Kitapcigi.pdf';
export const HELP_INDEX_FILE = 'search-index.json';

/** The folder that holds the user's booklet, or nothing when this installation has none. */
export function resolveHelpDir(explicit?: string): string | undefined {
  const script = dirname(fileURLToPath(import.meta.url));
  const candidates = [
    explicit,
    process.env.ZV_HELP_DIR,
    join(script, '..', '..', 'resources', 'help'),
    join(script, '..', '..', '..', 'resources', 'help'),
    join(dirname(process.execPath), 'resources', 'help'),
  ];
  // Unset or empty candidates are skipped. The HTML file alone decides, so a folder that lacks the
  // PDF or the search index is still taken.
  return candidates.find((folder) => folder && existsSync(join(folder, HELP_HTML_FILE)));
}
