/**
 * waiting (orange): somebody has to act. going (blue): under way. done (green): ended well.
 * bad (red): refused, returned, overdue. past (grey): cancelled, or of no concern any more.
 */
export type Tone = 'waiting' | 'going' | 'done' | 'bad' | 'past'

export interface Status {
  text?: string
  tone: Tone
}

/**
 * The statuses of a business by their code, each with its word and tone; a tone alone where the code is the word.
 * A word that the server sends along holds. What the table lacks is grey.
 */
export function defineStatuses(table: Record<string, Tone | readonly [word: string, tone: Tone]>) {
  return (code: string | number | null | undefined, word?: string | null): Status => {
    const entry = table[code ?? ''] ?? 'past'
    const [text, tone] = typeof entry === 'string' ? [String(code ?? ''), entry] : entry
    return { text: word || text, tone }
  }
}
