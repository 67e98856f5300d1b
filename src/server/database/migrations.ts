/** The tables, step by step. What has been released is never changed: add a step at the end. */
export const MIGRATIONS: { name: string; sql: string[] }[] = [
  {
    name: '001 change log',
    sql: [
      `create table change_log (
        id text primary key,
        title text not null,
        content text not null,
        change_time timestamptz not null
      )`,
    ],
  },
  {
    name: '002 accounts',
    sql: [
      // Old accounts may share a phone number, so it isn't unique; whoever gives one out holds its lock.
      `create table users (
        id text primary key,
        user_name text not null,
        avatar text not null default '',
        phone_number text,
        wechat_id text unique,
        apple_id text unique,
        apple_authorisation text,
        account_status text not null default 'active'
          check (account_status in ('active', 'pending_deletion', 'deleting', 'deleted')),
        deletion_due_at timestamptz,
        is_blocked boolean not null default false,
        channel_code text not null default '',
        created_at timestamptz not null
      )`,
      'create index users_phone_number on users (phone_number)',
      `create index users_deletion on users (deletion_due_at) where account_status in ('pending_deletion', 'deleting')`,
      // Of tokens and tickets only the hash is kept: who reads the table can't sign in with it.
      `create table sessions (
        token_hash text primary key,
        user_id text not null references users (id),
        state text not null default 'active' check (state in ('active', 'replaced', 'ended')),
        ticket_hash text unique,
        ticket_expires_at timestamptz,
        client_hash text unique,
        expires_at timestamptz not null
      )`,
      'create index sessions_user on sessions (user_id)',
      `create table phone_flows (
        id_hash text primary key,
        purpose text not null check (purpose in ('login', 'bind', 'select')),
        phone_number text not null,
        address text not null,
        user_id text references users (id),
        code_hash text,
        candidates jsonb,
        tries integer not null default 0,
        created_at timestamptz not null,
        expires_at timestamptz not null,
        used_at timestamptz
      )`,
      'create index phone_flows_number on phone_flows (phone_number, created_at)',
      'create index phone_flows_address on phone_flows (address, created_at)',
      `create table user_blocks (
        user_id text not null references users (id),
        blocked_user_id text not null references users (id),
        blocked_at timestamptz not null,
        primary key (user_id, blocked_user_id)
      )`,
      `create table uploads (
        path text primary key,
        user_id text not null references users (id),
        ticket_hash text,
        ticket_expires_at timestamptz,
        stored_at timestamptz
      )`,
      'create index uploads_user on uploads (user_id)',
      // Outlives the account: the authorisation is withdrawn even if the other side doesn't answer for a while.
      `create table apple_revocations (
        id text primary key,
        authorisation text not null,
        tries integer not null default 0,
        next_try_at timestamptz not null
      )`,
    ],
  },
  {
    name: '003 wiring works',
    sql: [
      `create table works (
        id text primary key,
        user_id text not null references users (id),
        title text not null,
        image_url text not null,
        config text not null,
        sprites text not null,
        sprite_count integer not null,
        scene_type text not null,
        is_published boolean not null,
        created_at timestamptz not null,
        updated_at timestamptz not null
      )`,
      'create index works_user on works (user_id)',
    ],
  },
  {
    name: '004 repeated saves',
    sql: [
      // Apps name a new work until they know its id. Older ones don't, and nulls never equal each other.
      'alter table works add column request_id text',
      'create unique index works_request on works (user_id, request_id)',
    ],
  },
  {
    name: '005 kinds of works',
    sql: [
      `alter table works add column kind text not null default 'wiring' check (kind in ('wiring', 'schematic', 'ladder'))`,
      'alter table works alter column kind drop default',
      'drop index works_request',
      'create unique index works_request on works (user_id, kind, request_id)',
    ],
  },
  {
    name: '006 limits on storage',
    sql: [
      `create table storage_use (
        user_id text not null references users (id),
        day date not null,
        bytes bigint not null,
        primary key (user_id, day)
      )`,
      // Since when no work names a thumbnail.
      'alter table uploads add column unused_since timestamptz',
      `update uploads set unused_since = stored_at where path ~ '^[a-z-]+-thumb/'
         and not exists (select from works where works.user_id = uploads.user_id and image_url = path)`,
      'create index uploads_unused on uploads (unused_since) where unused_since is not null',
    ],
  },
  {
    name: '007 works square',
    sql: [
      `alter table works
        add column description text not null default '',
        add column is_hot boolean not null default false,
        add column like_count integer not null default 0,
        add column fav_count integer not null default 0,
        add column score integer generated always as (like_count + fav_count) stored,
        add column dialect text generated always as (case when kind = 'ladder' then sprites end) stored,
        add column published_at timestamptz,
        add column deleted_at timestamptz`,
      'update works set published_at = updated_at where is_published',
      'alter table works drop column is_published',
      // Lists read these alone, titles included, and only then the few works that they show.
      `create index works_hot on works (kind, is_hot, score, published_at, id) include (user_id, title, dialect)
        where published_at is not null`,
      `create index works_new on works (kind, published_at, id) include (user_id, title, dialect)
        where published_at is not null`,
      'create index works_own on works (user_id, kind, updated_at, id)',
      'drop index works_user',
      'create index works_deleted on works (deleted_at) where deleted_at is not null',
      'alter table uploads add column width integer, add column height integer',
      `create table work_likes (
        user_id text not null references users (id),
        work_id text not null references works (id) on delete cascade,
        marked_at timestamptz not null,
        primary key (user_id, work_id)
      )`,
      'create index work_likes_work on work_likes (work_id)',
      `create table work_favorites (
        user_id text not null references users (id),
        work_id text not null references works (id) on delete cascade,
        marked_at timestamptz not null,
        primary key (user_id, work_id)
      )`,
      'create index work_favorites_work on work_favorites (work_id)',
      `create table content_reports (
        id text primary key,
        user_id text not null references users (id),
        content_type text not null,
        content_id text not null,
        reason text not null,
        report text not null,
        contact text not null,
        created_at timestamptz not null
      )`,
      'create index content_reports_user on content_reports (user_id, created_at)',
    ],
  },
  {
    name: '008 study centre',
    sql: [
      // Positions are given once: whatever comes later comes last, in every list. What was dropped stays for past exams.
      `create table questions (
        id text primary key,
        category text not null,
        category_name text not null,
        type integer not null check (type in (1, 2)),
        stem text not null,
        options jsonb not null,
        answer text not null,
        analysis text not null,
        error_point text not null,
        is_prone boolean not null,
        is_lean boolean not null,
        is_dropped boolean not null default false,
        position integer not null unique
      )`,
      `create table question_favorites (
        user_id text not null references users (id),
        question_id text not null references questions (id),
        primary key (user_id, question_id)
      )`,
      `create table question_errors (
        user_id text not null references users (id),
        question_id text not null references questions (id),
        primary key (user_id, question_id)
      )`,
      `create table question_progress (
        user_id text not null references users (id),
        list text not null,
        place integer not null,
        primary key (user_id, list)
      )`,
      `create table exams (
        id text primary key,
        user_id text not null references users (id),
        judge_question_score integer not null,
        single_choice_score integer not null,
        unfinished_question_num integer not null,
        wrong_question_num integer not null,
        correct_question_num integer not null,
        exam_start_time bigint not null,
        exam_end_time bigint not null,
        actual_use_seconds integer not null,
        user_score integer not null,
        pass_status integer not null,
        error_questions text[] not null,
        unique (user_id, exam_start_time)
      )`,
      `create table exercise_runs (
        exercise text primary key,
        runs integer not null
      )`,
    ],
  },
  {
    name: '009 pictures of cards',
    // Only works whose own picture doesn't suit a card have one.
    sql: [`alter table works add column card_url text not null default ''`],
  },
  {
    name: '010 works open twice',
    sql: [
      // The request that saved a work last; empty when it had no name. Null until the next save.
      'alter table works add column last_request_id text',
    ],
  },
  {
    name: '011 what people like',
    sql: [
      'drop index works_hot',
      `create index works_hot on works (kind, score, is_hot, published_at, id) include (user_id, title, dialect)
        where published_at is not null`,
      'create index users_blocked on users (id) where is_blocked',
    ],
  },
  {
    name: '012 paths that stay taken',
    // Those of deleted accounts are nobody's: copies of their works by others still name the pictures.
    sql: ['alter table uploads alter column user_id drop not null'],
  },
  {
    name: '013 a promise taken back',
    // The first entry of the change log named ways to sign in that no browser has.
    sql: [
      `update change_log set content = replace(content, '短信、微信、Apple 登录，可换头像、昵称和绑定方式，',
        '手机号短信登录，可换头像、昵称，') where id = '0.1.0'`,
    ],
  },
  {
    name: '014 codes under way',
    // They are hashed in another way now: who types one would hear that it is wrong. Without it the next comes at once.
    sql: [`delete from phone_flows where purpose <> 'select' and used_at is null`],
  },
]
