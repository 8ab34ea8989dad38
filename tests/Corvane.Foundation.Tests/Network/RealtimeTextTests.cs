namespace Corvane.Foundation.Tests;

public class RealtimeTextTests
{
    [Theory]
    [InlineData("""{"type":"data","id":"7"}""", "type", "data")]
    [InlineData("""{"type":"data","id":"7"}""", "id", "7")]
    [InlineData("""{"type": "data"}""", "type", "")]
    [InlineData("""{"count":7,"type":null}""", "type", "")]
    [InlineData("""{"name":"a\"b"}""", "name", "a\\")]
    public void A_field_is_found_where_it_stands_without_blanks(string json, string field, string value) => Assert.Equal(value, Utils.GetValueFromJson(json, field));

    [Theory]
    [InlineData("https://abc.appsync-api.eu-west-1.amazonaws.com/graphql", "abc.appsync-api.eu-west-1.amazonaws.com", "appsync", "eu-west-1")]
    [InlineData("http://127.0.0.1:8080/graphql", "127.0.0.1:8080", "appsync", "us-west-2")]
    [InlineData("https://status.dives.corvane.example/graphql", "status.dives.corvane.example", "appsync", "us-west-2")]
    public void An_address_tells_for_whom_it_is_signed(string url, string host, string service, string region)
        => Assert.Equal(new Utils.UrlParseData(host, "/graphql", service, region), Utils.ParseUrlParts(url, "us-west-2"));
}
