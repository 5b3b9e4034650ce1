const marks: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** A text as it may stand in XML and HTML, where signs that nobody can see have no place at all. */
export const escaped = (text: unknown) =>
  String(text ?? '')
    .replace(/[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/g, '')
    .replace(/[&<>"]/g, (sign) => marks[sign]!)
