/**
 * Copies a text through a field of the page, for which the window needs no permission. The field stands inside the
 * dialog, which would take the focus back from anywhere else.
 */
export function copyWithTextarea(text: string, container: HTMLElement): boolean {
  const focused = document.activeElement;
  const field = document.createElement('textarea');
  field.value = text;
  field.readOnly = true;
  field.className = 'fixed -left-[9999px]';
  container.append(field);
  try {
    field.focus();
    field.select();
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    field.remove();
    if (focused instanceof HTMLElement) focused.focus();
  }
}
