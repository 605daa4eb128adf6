// What differs from one deployment to the next. An empty text means that this deployment has none.

export const settings = {
  /** The host name of the media store, whose paths the learning server mirrors under /media/. */
  mediaHost: '',
  /** Where the app's own pages are served. Without one, wherever the page finds itself. */
  appOrigin: '',
  /** The origin of the site that offers the app for download. Without one, the learning server's own. */
  officialSite: '',
  /** The origins of the content sources' own web sites. */
  learnSiteOrigin: '',
  kidsSiteOrigin: '',
  /** The pages on those sites where an account is managed. Only an https address is linked to. */
  accountPageUrls: { learn: '', kids: '' },
  /** The site's filing number, and the address at which it can be looked up. */
  filingNumber: '',
  filingLookupUrl: '',
  /** What an isolated staging server sends as X-BCN-Environment. Stays empty in a release. */
  stagingMarker: '',
  /** The app's own filing number, which ends in "A". */
  appFilingNumber: '',
  /** Who runs the service, and the e-mail address for support and for questions on personal data. */
  operator: '青梧学堂运营方',
  contactEmail: 'help@qingwu.example',
  /** The privacy policies of the outside services behind the learning server. */
  providerPolicyUrls: { smsAndStorage: '', pronunciation: '', assistant: '' },
};
