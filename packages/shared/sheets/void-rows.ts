/** What lists write beside a document that no longer counts, also in a column whose heading says nothing of it. */
export const VOID =
  /^(iptal|redd?|ret)( ?edil(di|mis))?$|^iptal (talebi )?(onaylandi|kabul edildi)$|^(silindi|silinmis|taslak|onaylanmadi|imzalanmadi)$/;
/** In a column that asks whether it was cancelled. */
export const CANCELLED = /^(evet|e|x|1|true|var|iptal edilen|iptalli)$/;
