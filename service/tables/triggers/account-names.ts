import { sql } from "drizzle-orm";

/**
 * Keeps `account_name`. A plain login name needs no proof, since nobody else can take it. One that was an address stays
 * proved when the person moves to another address.
 */
export const accountNameRules = [
  sql`create or replace function keep_account_names() returns trigger language plpgsql as $$
  declare was_proved boolean := false;
  begin
    if tg_op = 'UPDATE' then
      if (new.login_name, new.email_id, nullif(new.confirmed_email, ''))
        is not distinct from (old.login_name, old.email_id, nullif(old.confirmed_email, '')) then return null; end if;
      was_proved := new.login_name = old.login_name and exists (
        select from account_name where account_id = new.id and name = lower(trim(new.login_name)) and is_proved);
      delete from account_name where account_id = new.id;
    end if;
    insert into account_name (name, account_id, is_proved)
    select lower(trim(name)), new.id, bool_or(proved)
    from (values (new.login_name, was_proved or position('@' in new.login_name) = 0), (new.email_id, false),
      (new.confirmed_email, true)) names (name, proved)
    where trim(name) <> '' group by 1;
    return null;
  end $$`,
  sql`create or replace trigger keep_account_names
  after insert or update of login_name, email_id, confirmed_email on account
  for each row execute function keep_account_names()`,
];
