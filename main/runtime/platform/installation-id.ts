import { randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const FORM = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;

/** The one way in which an installation's identifier is written; null for anything else. */
export function normalizeInstallationId(text: string): string | null {
  const id = text.trim().toLowerCase();
  return FORM.test(id) ? id : null;
}

/** Made at the first start. It stays with the window's folder, which no backup carries to another computer. */
export function installationIdIn(windowDir: string): string {
  const file = join(windowDir, 'kurulum-kimligi');
  const known = readIfThere(file);
  const id = known && normalizeInstallationId(known);
  if (id) return id;
  const created = randomUUID();
  mkdirSync(windowDir, { recursive: true });
  writeFileSync(file, created);
  return created;
}

function readIfThere(file: string): string | null {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return null;
  }
}
