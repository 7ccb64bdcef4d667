const CHARACTERS: Record<string, string> = { nbsp: ' ', amp: '&', lt: '<', gt: '>', quot: '"', '#39': "'" };

/** Converts formatted text to plain text, keeping its lines. */
export function plainText(markup: string): string {
  const numbered = markup.replace(/<ol>.*?<\/ol>/gs, (list) => {
    let number = 0;
    return list.replace(/<li\b[^>]*>/g, () => `${++number}. `);
  });
  return numbered
    .replace(/<li\b[^>]*>/g, '- ')
    .replace(/<\/(p|li)>/g, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(nbsp|amp|lt|gt|quot|#39);/g, (_, name: string) => CHARACTERS[name]!)
    .trim();
}

/** Characters that aren't allowed in XML. They come with pasted text. */
const UNWRITABLE = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu;
/** Escapes text for HTML and XML. */
export const escaped = (text: string) => text.replace(UNWRITABLE, '').replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
