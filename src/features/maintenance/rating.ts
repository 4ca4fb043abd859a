/** What the work of a repair shop or an insurer was worth. */
export interface Rating {
  stars: number
  comment: string
}

export const starWords = ['很差', '差', '一般', '好', '很好']

export const isPoor = ({ stars }: Rating) => stars < 4

/** A poor rating has to say why. */
export const lacksComment = (rating: Rating) => isPoor(rating) && !rating.comment.trim()
