/** A user's rating of a repair shop or an insurer. */
export interface Rating {
  stars: number
  comment: string
}

export const starWords = ['很差', '差', '一般', '好', '很好']

export const isPoor = ({ stars }: Rating) => stars < 4

/** A poor rating requires a comment. */
export const lacksComment = (rating: Rating) => isPoor(rating) && !rating.comment.trim()
