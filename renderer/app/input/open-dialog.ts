/** A popover isn't a dialog: the screen behind it stays in use. */
const ACIK_DIYALOG_SECICI =
  ':is([role="dialog"], [role="alertdialog"])[data-state="open"]:not([data-slot="popover-content"])';

export const isDialogOpen = (): boolean => document.querySelector(ACIK_DIYALOG_SECICI) !== null;
