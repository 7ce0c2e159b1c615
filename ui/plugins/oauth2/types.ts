/** A web application of the organisation as its users see it. */
export interface Oauth2 {
  clientId: string
  clientName: string
  clientLogo: string
  /** What it may read, joined by commas. */
  scope: string
  /** Where it takes over once its user has been let through. */
  callbackUrl: string
}

/** The same as administrators keep it. It holds a secret: whatever is logged, this record is not. */
export interface OauthClient extends Oauth2 {
  id: string
  clientSecret: string
}
