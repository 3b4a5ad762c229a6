// The tables of accounts and of the sign-in service. Times are milliseconds since the epoch by the platform's clock.
export const hostedAuthTables = `
create table if not exists hostedKeys (name text primary key, value blob not null);

create table if not exists hostedAccounts (
  id text primary key,
  email text not null,
  -- in lower case, for comparing
  emailKey text not null unique,
  passwordHash text not null,
  operator boolean not null,
  -- made with the demonstration clinic: its password follows the setting until somebody changes it, and the stand-in
  -- provider offers it
  demonstration boolean not null,
  -- whether somebody has changed the first password, or the one from the setting; null where an earlier version made the
  -- account
  passwordChanged boolean,
  -- somebody was invited by mail, and hasn't chosen a password yet
  invited boolean not null default false
);

-- A session's row is deleted when it ends, and its refresh tokens with it.
create table if not exists hostedSessions (
  id text primary key,
  userId text not null references hostedAccounts (id),
  level text not null,
  -- raised by one to expire all access tokens given so far
  generation integer not null default 0
);
create index if not exists hostedSessionsOfUser on hostedSessions (userId);

create table if not exists hostedRefreshTokens (
  hash text primary key,
  sessionId text not null references hostedSessions (id) on delete cascade,
  madeAt integer not null,
  replacedAt integer,
  -- when the platform first found it too old for anybody to hold it
  foundOldAt integer
);
create index if not exists hostedRefreshTokensOfSession on hostedRefreshTokens (sessionId);
create index if not exists hostedRefreshTokensByTime on hostedRefreshTokens (madeAt);

create table if not exists hostedFactors (
  id text primary key,
  userId text not null references hostedAccounts (id),
  friendlyName text,
  secret text not null,
  verified boolean not null
);
create index if not exists hostedFactorsOfUser on hostedFactors (userId);

create table if not exists hostedChallenges (
  id text primary key,
  factorId text not null references hostedFactors (id) on delete cascade,
  madeAt integer not null
);

create table if not exists hostedUsedCodes (
  factorId text not null references hostedFactors (id) on delete cascade,
  step integer not null,
  primary key (factorId, step)
);

-- Attempts that count towards a pause, by their kind and target. The network is empty where it doesn't matter.
create table if not exists hostedAttempts (
  kind text not null, subject text not null, network text not null default '', at integer not null
);
create index if not exists hostedAttemptsOfSubject on hostedAttempts (kind, subject, at);
create index if not exists hostedAttemptsByTime on hostedAttempts (kind, at);

-- One-use codes of sign-ins through the provider, until the device that began exchanges them for a session.
create table if not exists hostedSignInCodes (
  hash text primary key,
  userId text not null references hostedAccounts (id),
  challenge text not null,
  madeAt integer not null
);

-- Links in mails, for choosing a new password.
create table if not exists hostedResetLinks (
  hash text primary key,
  userId text not null references hostedAccounts (id),
  -- the page to continue to after signing in, when the mail was asked for on the way there
  next text,
  madeAt integer not null
);
create index if not exists hostedResetLinksOfUser on hostedResetLinks (userId);
`;
