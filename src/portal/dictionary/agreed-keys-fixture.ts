// The keys of all texts that others count on, such as a clinic's own web site. They are agreed names: none is renamed or
// deleted, whether or not a screen shows its text. Whoever adds a text doesn't write its key here.
export const AGREED_KEYS = `
  portalTag siteTag welcome heroDefaultTitle username password signIn loginErr loginErrHint forgot
  forgotNote forgotUser forgotUserLede forgotUserSubmit forgotUserSending forgotUserNote forgotUserBack
  noBookingTitle noBooking noBookingCta ownClinicSignInTitle ownClinicSignInBody ppBack demoTag demoNote
  firstLogin resetTitle resetLede newPw confirmPw pwShort pwMismatch pwOk savePw issuedBy

  journeyTag curated compareTitle compareHint compareAria before now zoomOpen zoomFull monthByMonth latest
  timelineEmpty askTitle

  askAppBody openApp appHint appMock pwSaved logout saPortalBanner saPortalExit footNothing footCall updated

  dlTitle dlLead dlBody dlStep1 dlStep2 dlStep3 dlInstall dlInstalled dlHowTitle dlHowIos dlHowAndroid
  dlBookNow

  footPatientPortal footStaffPortal footPoweredBy footPoweredByTavrin footPrivacy footTerms notFoundTitle
  notFoundBody footAgreement footDownload siteUnavailableTitle siteUnavailableBody siteRetryTitle
  siteRetryBody siteRetry

  bookCta bookShort signInCta ourServices priceNote priceAsk minsUnit alreadyTitle alreadyBody appNoteTitle
  appNote backToSite

  stService stTime stDetails stReview j5StepDentist j5ChooseDentist j5DentistSub j5AnyDentist
  j5AnyDentistSub j5RowDentist chooseService pickTime closed slotOpen slotTaken chooseQuarter otherHour
  hourFull yourDetails fullName namePh mobile notes notesPh reasonHint detailsPrivacy reviewTitle payment
  payClinic payClinicSub payOnline paySoon payDefault bookConsentPre bookConsentAnd continue sendRequest
  back w4ConfirmBooking

  bkSending bkErrRateLimited bkErrVerifyRetry bkErrInvalid bkErrSlotTaken bkPickAnother bkErrNetwork
  bkConsentNudge bkNudgeSummary bkNameNudge bkPhoneNudge bkReasonNudge bkPersonNudge bkCaptchaFailed
  bkCaptchaRetry bkCaptchaWait requestSent requestSub w5BookedTitle w5BookedSub w5BookedContact
  bkCaptchaCallOut

  bookingRef rowService rowWhen rowName rowPhone rowPay rowNote notifTitle notifBody doneBackSite
  confShotTitle confShotBody confAppTitle confAppB1 confAppB2 confAppB3 confAppCta confRulesTitle
  confRuleReschedule confRuleEarly confRuleNotif confEnableNotif confUrgentTitle confCallClinic
  confContactClinic confMsgFromFile confUsernameNote

  upcomingTitle upcomingNote upcomingEmpty chipConfirmed chipRequested planTitle bookLimit vSoonPre
  vSoonPost chatLede chatEmpty chatPh chatSend chatYou chatInReplyTo chatQuotedMsg navVisits navPlan navChat
  navAlerts alertsTitle alertsLede alertsEmpty alertsEmptyBody alertsNew alertKindUrgent alertKindNote
  alertKindUpdate alertKindSystem alertReminder pushCardTitle pushCardHint pushCardHintOn pushEnableBtn
  pushDisableBtn pushEnabledTag pushDeniedHint pushUnsupportedHint pushErrorHint guidanceTitle guidanceLede
  medsTitle medsSafety adviceGroupTitle guidanceEmpty guidanceEmptyBody medDoseLabel medHowLabel
  medDurationLabel kindRoutine kindCondition kindTreatment kindPostOp kindWarning

  pwReqTitle pwReqLede pwReqSubmit pwReqPending pwReqApproved pwReqRejected pwReqDup

  deleteAccountTitle deleteAccountLede deleteAccountCta deleteAccountConfirmTitle deleteAccountConfirmBody
  deleteAccountPoint1 deleteAccountPoint2 deleteAccountPoint3 deleteAccountReasonLabel
  deleteAccountConfirmYes deleteAccountCancel deleteAccountBusy deleteAccountFail

  navHome navServices navAbout navContact aboutTitle aboutReadMore featuredTitle featuredLede postView
  postsMore postBack postMissing kindPost kindEvent kindProcedure kindAchievement servicesTitle servicesLede
  aboutLede aboutContactCta contactTitle contactLede contactLedeMinimal contactAddress contactPhone
  contactHours contactEmail contactMap contactCall doorDirectEyebrow doorDirectTitle doorDirectBody
  doorChannelEyebrow doorChannelTitle doorChannelBody doorManageEyebrow doorManageTitle doorManageBody
  contactInfoEyebrow

  manageTitle manageLede manageUser managePhone managePhonePh manageUserPh manageLookup manageChange
  manageLoading manageFail manageEditNote manageCancel manageReschedule manageCancelTitle manageCancelBody
  manageCancelYes manageKeep manageRescheduleTitle manageRescheduleSave manageBusy manageCanceledOk
  manageRescheduledOk manageLimit manageActionFail managePending manageNoSlots manageDayNoFit
  manageDayClosed

  teamEyebrow teamTitle teamLede teamLedePlain teamEmpty teamBack teamOthers doctorBioTitle
  doctorCommentsTitle bookWithPrefix expYearsSuffix aboutDoctorPrefix serviceEyebrow serviceGalleryTitle
  serviceBookCta servicesBack serviceOthers serviceGalleryEmpty resultsEyebrow resultsTitle resultsLede
  resultsConsent resultBefore resultAfter resultsEmpty galleryBack galleryNext galleryGoTo lightboxClose
  lightboxZoomIn lightboxZoomOut updatesEyebrow updatesTitle updatesLede updatesEmpty navTeam navResults
  navUpdates patientEnterCta patientEnterShort heroTrust missionEyebrow valuesTitle statsEyebrow teamViewAll
  servicesHomeTitle testimonialsTitle homeClosingTitle homeClosingLede footContactTitle footFollow viewAll
  docViewProfile docCallAria docWaTag benefitsEyebrow benefitsTitle benefitsLede benefit1Title benefit1Line
  benefit2Title benefit2Line benefit3Title benefit3Line benefit4Title benefit4Line benefit5Title
  benefit5Line benefit6Title benefit6Line benefitsExploreTeam benefitsExploreServices benefitsExploreResults
  heroKeyword homeClosingKeyword bookPreferPrefix resultView resultsBack resultCaseEyebrow resultOthers
  contactWhatsapp dockCall footSocialEdit socialInvalidWa socialInvalidLink

  galleryTitle galleryEmpty pushRecheckBtn ppPrivacyLine ppPushDeniedHint ppPushRetryBtn ppAccountTitle
  ppAccountLede ppAccountIdentity ppAccountName ppAccountUsername ppAccountClinic ppAccountUsernameHint
  ppAccountBookings ppAccountNoBookings ppAccountAbout ppDeleteAccountTitle ppDeleteAccountLede
  ppDeleteAccountCta ppDeleteAccountConfirmTitle ppDeleteAccountConfirmBody ppDeleteAccountPoint1
  ppDeleteAccountPoint2 ppDeleteAccountPoint3 ppDeleteAccountConfirmYes ppDeleteAccountBusy
  ppDeleteAccountSent ppDeleteAccountFail

  cityLabel valueTitleLabel valueDescLabel valueAdd valueRemove valueBack valueEyebrow valueNotFound
  valueGalleryTitle statsEditorHint statValueLabel statLabelLabel statAdd statRemove mapLinkLabel
  mapInvalidLink mapEmbedTitle heroImageClear heroPhoneImageLabel heroDesktopImageLabel appIconImageLabel
  appIconImageClear galleryEditorHint featuredResultsHint resultGalleryTitle resultGalleryHint
  showPricesToggle showPricesHint consultationPriceLabel consultationPriceField priceTextField
  consultationPriceHeading

  sPhoneNote sPhoneInvalid sPhoneNoteIntl sManageRefLabel sManageRefPh sManageRefHelp sManageIntro
  sManageNotFound sManageLocked sManageLockedWait sManageLockedCall sManageLimitBooking sManageLimitAbuse
  sManageNoService sManageOpen sBookPageTitle sBookPageLede sTabBookNow sTabManage sContactDetailsTitle
  sContactDetailsLede navContactDetails sFollowUs sWhoFor sAddPerson sRemovePerson sPersonN sGroupCapReached
  sGroupNote sGroupTooLong sConfirmFor sConfirmCheck sEditBooking sEditOnceWeek sConfirmViaWhatsapp
  sEditRefusedWeek sConfirmClinicWillCall sPersonServiceLabel sPersonServiceSame sPersonNoteLabel
  sPersonNotePh sReviewParty sReviewPartyNote sExpectedTime sGroupPersonRef sManageGroupTitle
  sManageGroupTitleDual sManageGroupNote sManageEdit sManageEditTitle sManageEditIntro sManageEditNamePh
  sManageEditPhoneLabel sManageEditPhonePh sManageEditSave sManageEditOk sEditContactLimit sLimitUntil
  sScopeQuestion sScopePerson sScopeGroup sScopeMovePersonNote sScopeMoveGroupNote sScopeEditPersonNote
  sScopeEditGroupNote sConfirmChangeTime sConfirmPickNew sConfirmMoveSave sConfirmMoveOk sManageThisBooking
  sManageThisBookingNote sEditWho sEditNoSlots footVisitTitle footExploreTitle

  w3ReqStepNote w3ReqSentTitle w3ReqSentSub w3ReqFor w3ReqNextTitle w3ReqNext1 w3ReqNext2 w3ReqPill
  w3ReqCancelOnly w3Declined w3DeclinedReason w3Rebook w3CancelRequest
`
  .trim()
  .split(/\s+/);
