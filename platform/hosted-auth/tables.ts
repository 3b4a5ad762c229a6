// What the sign-in service keeps. Times are milliseconds since the epoch by the platform's clock.
export const hostedAuthTables = `
create table if not exists hosted_keys (name text primary key, value blob not null);

create table if not exists hosted_accounts (
  id text primary key,
  email text not null,
  -- the e-mail as it is compared: in lower case
  email_key text not null unique,
  password_hash text not null,
  operator integer not null,
  -- made with the demonstration clinic: its password follows the setting, and the stand-in provider offers it
  demonstration integer not null,
  blocked integer not null default 0
);

-- A session that has ended has no row, and takes its refresh tokens along.
create table if not exists hosted_sessions (
  id text primary key,
  user_id text not null references hosted_accounts (id),
  level text not null,
  -- raised to make every access token given so far expire at once
  generation integer not null default 0
);
create index if not exists hosted_sessions_of_user on hosted_sessions (user_id);

create table if not exists hosted_refresh_tokens (
  hash text primary key,
  session_id text not null references hosted_sessions (id) on delete cascade,
  made_at integer not null,
  replaced_at integer
);
create index if not exists hosted_refresh_tokens_of_session on hosted_refresh_tokens (session_id);

create table if not exists hosted_factors (
  id text primary key,
  user_id text not null references hosted_accounts (id),
  friendly_name text,
  secret text not null,
  verified integer not null
);
create index if not exists hosted_factors_of_user on hosted_factors (user_id);

create table if not exists hosted_challenges (
  id text primary key,
  factor_id text not null references hosted_factors (id) on delete cascade,
  made_at integer not null
);

create table if not exists hosted_used_codes (
  factor_id text not null references hosted_factors (id) on delete cascade,
  step integer not null,
  primary key (factor_id, step)
);

-- Refused attempts that count towards a pause: a kind of attempt, and whom it was aimed at.
create table if not exists hosted_attempts (kind text not null, subject text not null, at integer not null);
create index if not exists hosted_attempts_of_subject on hosted_attempts (kind, subject, at);

-- Sign-ins through the provider that wait for the device that began them.
create table if not exists hosted_sign_in_codes (
  hash text primary key,
  user_id text not null references hosted_accounts (id),
  challenge text not null,
  made_at integer not null
);
`;
