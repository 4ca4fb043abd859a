/** The answer to a request that must not be done; its message is meant for the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
  ) {
    super(message)
  }
}
